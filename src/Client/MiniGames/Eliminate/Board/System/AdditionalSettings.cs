/*
 * Turns a settings asset into a fixed set of on/off rules for the board. Read looks up each rule
 * under its property's own name, so renaming a property also changes the key that the asset must
 * contain. The setters are private, so other types cannot change a rule after loading.
 */
namespace Mellowfig.Scripts.System;

/// <summary>Optional rules of the match-three game.</summary>
public sealed class AdditionalSettings : IAsset<AdditionalSettings>
{
    public bool MulticolorSpreadJellyOnlyUnder { get; private init; }

    /// <summary>Whether the effect of striped pieces stops at indestructible blocks.</summary>
    public bool StripedStopByUndestroyable { get; private init; }

    public bool DoubleMulticolorDestroySolid { get; private init; }

    /// <summary>Whether players can drag blocks like pieces.</summary>
    public bool SelectableSolidBlock { get; private init; }

    public bool MulticolorDestroyByBoostAndMarmalade { get; private init; }

    /// <summary>
    /// Returns null when the asset cannot be parsed. Each lookup passes false as its fallback, so a
    /// rule is off unless the asset turns it on.
    /// </summary>
    public static AdditionalSettings? Read(AssetFile file) => ContentNode.Parse(file) is not { } root ? null : new AdditionalSettings
    {
        MulticolorSpreadJellyOnlyUnder = root.Read(file, nameof(MulticolorSpreadJellyOnlyUnder), false),
        StripedStopByUndestroyable = root.Read(file, nameof(StripedStopByUndestroyable), false),
        DoubleMulticolorDestroySolid = root.Read(file, nameof(DoubleMulticolorDestroySolid), false),
        SelectableSolidBlock = root.Read(file, nameof(SelectableSolidBlock), false),
        MulticolorDestroyByBoostAndMarmalade = root.Read(file, nameof(MulticolorDestroyByBoostAndMarmalade), false),
    };
}
