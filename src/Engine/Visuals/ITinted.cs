namespace Engine;

/// <summary>Has colours that code sets by their names: "_Color", "_TintColor", "_InnerColor", "_EmissionColor", "_RimColor".</summary>
public interface ITinted
{
    /// <summary>False for a name that this kind of thing doesn't have.</summary>
    bool SetColor(string name, Color value);

    Color GetColor(string name);
}
