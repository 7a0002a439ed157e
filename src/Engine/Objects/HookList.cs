namespace Engine;

/// <summary>The components that override a certain method, such as OnFrame, in the order in which they are called.</summary>
internal sealed class HookList(Hook hook)
{
    private readonly List<Component?> components = [];
    private int activeRuns;
    private bool hasGaps;

    public void Add(Component component)
    {
        if ((component.Type.Hooks & hook) == 0) return;
        var order = component.Type.Order;
        var index = components.Count;
        // During a run, only add components at the end. Inserting one would shift the others, so that one of them would be called twice.
        if (activeRuns == 0)
            while (index > 0 && components[index - 1] is { } before && before.Type.Order > order) index--;
        else
            hasGaps = true;
        components.Insert(index, component);
    }

    public void Remove(Component component)
    {
        if ((component.Type.Hooks & hook) == 0) return;
        var index = components.IndexOf(component);
        if (index < 0) return;
        if (activeRuns == 0)
        {
            components.RemoveAt(index);
            return;
        }
        components[index] = null;
        hasGaps = true;
    }

    /// <summary>Calls the method on all components that have started and aren't being destroyed.</summary>
    public void Run()
    {
        activeRuns++;
        var count = components.Count;
        for (var i = 0; i < count; i++)
            if (components[i] is { IsStarted: true, IsDying: false } component) component.CallHook(hook);
        if (--activeRuns == 0 && hasGaps) SortComponents();
    }

    /// <summary>Tells all components that the program was paused or resumed, even those that haven't started yet.</summary>
    public void CallOnAppPause(bool isPaused)
    {
        activeRuns++;
        var count = components.Count;
        for (var i = 0; i < count; i++) components[i]?.CallHook(hook, isPaused);
        if (--activeRuns == 0 && hasGaps) SortComponents();
    }

    private void SortComponents()
    {
        hasGaps = false;
        components.RemoveAll(component => component is null);
        // Components that were added during the calls are at the end. Move each one to its place in the order.
        for (var i = 1; i < components.Count; i++)
        {
            var moved = components[i]!;
            var place = i;
            while (place > 0 && components[place - 1]!.Type.Order > moved.Type.Order)
            {
                components[place] = components[place - 1];
                place--;
            }
            components[place] = moved;
        }
    }
}
