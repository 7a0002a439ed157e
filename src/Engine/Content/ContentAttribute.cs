using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>One attribute of a content file, which knows where it stands.</summary>
public readonly record struct ContentAttribute(string Name, string Value, string File, int Line)
{
    /// <summary>Reads the text as a value; reports what was expected when it does not fit.</summary>
    public bool TryRead<T>(AssetFile from, [MaybeNullWhen(false)] out T value)
    {
        var fits = TryRead(from, typeof(T), out var read);
        value = fits ? (T)read! : default;
        return fits;
    }

    public bool TryRead(AssetFile from, Type type, out object? value)
    {
        if (ContentValue.TryParse(Value, type, from.Assets, out value, out var expected)) return true;
        from.Error(this, $"expected {expected}.");
        return false;
    }
}
