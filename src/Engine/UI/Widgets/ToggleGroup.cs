namespace Engine;

/// <summary>A group of toggles, of which only one can be on.</summary>
public sealed class ToggleGroup : Component
{
    private readonly List<Toggle> toggles = [];

    public bool MayBeNone { get; set; }

    public Toggle? Chosen => toggles.Find(toggle => toggle.IsOn);

    internal void Add(Toggle toggle)
    {
        // Only one toggle can be on, and another one may have been switched on while this one was hidden.
        if (Chosen is not null) toggle.IsOn = false;
        toggles.Add(toggle);
    }

    internal void Remove(Toggle toggle) => toggles.Remove(toggle);

    internal void SwitchOffOthers(Toggle chosen)
    {
        for (var i = 0; i < toggles.Count; i++)
            if (toggles[i] != chosen) toggles[i].IsOn = false;
    }
}
