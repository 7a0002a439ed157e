using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>An attribute in a content file, with its line number for error messages.</summary>
public readonly record struct ContentAttribute(string Name, string Value, string File, int Line)
{
    /// <summary>Converts the attribute's text to a value, or reports what kind of value was expected.</summary>
    public bool TryRead<T>(AssetFile file, [MaybeNullWhen(false)] out T value)
    {
        var fits = TryRead(file, typeof(T), out var read);
        value = fits ? (T)read! : default;
        return fits;
    }

    public bool TryRead(AssetFile file, Type type, out object? value)
    {
        if (ContentValue.TryParse(Value, type, file.Assets, out value, out var expected)) return true;
        file.ReportError(this, $"expected {expected}.");
        return false;
    }
}
