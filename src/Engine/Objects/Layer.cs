namespace Engine;

/// <summary>One of up to 32 named groups of objects. Cameras and physics queries can be limited to certain layers.</summary>
public readonly record struct Layer : IParsable<Layer>
{
    private static readonly Lock Naming = new();
    private static readonly List<string> Names = ["Default", "UI"];

    private readonly byte index;

    private Layer(int index) => this.index = (byte)index;

    public static Layer UI { get; } = GetOrCreate("UI");

    public int Index => index;

    /// <summary>Returns the layer with this name. It is created if it doesn't exist yet.</summary>
    public static Layer GetOrCreate(string name)
    {
        lock (Naming)
        {
            var index = Names.IndexOf(name);
            if (index >= 0) return new Layer(index);
            if (Names.Count == 32) throw new InvalidOperationException($"There is no room for a layer \"{name}\": 32 exist.");
            Names.Add(name);
            return new Layer(Names.Count - 1);
        }
    }

    public static Layer Parse(string text, IFormatProvider? provider) => GetOrCreate(text);

    public static bool TryParse(string? text, IFormatProvider? provider, out Layer result)
    {
        result = text is null ? default : GetOrCreate(text);
        return text is not null;
    }

    public override string ToString()
    {
        lock (Naming) return Names[index];
    }
}
