namespace Engine;

/// <summary>A set of layers.</summary>
public readonly record struct LayerMask(uint Bits) : IParsable<LayerMask>
{
    public static LayerMask All => new(uint.MaxValue);

    public static implicit operator LayerMask(Layer layer) => new(1u << layer.Index);

    public static LayerMask operator |(LayerMask a, LayerMask b) => new(a.Bits | b.Bits);

    public static LayerMask FromNames(params ReadOnlySpan<string> layerNames)
    {
        var mask = default(LayerMask);
        foreach (var name in layerNames) mask |= Layer.GetOrCreate(name);
        return mask;
    }

    /// <summary>Reads layer names that are separated by spaces. "all" means all layers, and "!UI" means all layers except UI.</summary>
    public static LayerMask Parse(string text, IFormatProvider? provider)
    {
        if (text == "all") return All;
        var names = text.TrimStart('!').Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return text.StartsWith('!') ? FromNames(names).Invert() : FromNames(names);
    }

    public static bool TryParse(string? text, IFormatProvider? provider, out LayerMask result)
    {
        result = text is null ? default : Parse(text, provider);
        return text is not null;
    }

    /// <summary>Returns all layers that aren't in this set.</summary>
    public LayerMask Invert() => new(~Bits);

    public bool Has(Layer layer) => (Bits & 1u << layer.Index) != 0;
}
