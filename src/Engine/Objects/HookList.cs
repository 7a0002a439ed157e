namespace Engine;

/// <summary>The components that take one hook, in their declared order. May change while it is walked.</summary>
internal sealed class HookList(Hook hook)
{
    private readonly List<Component?> components = [];
    private int walking;
    private bool hasGaps;

    public void Add(Component component)
    {
        if ((component.Type.Hooks & hook) == 0) return;
        var order = component.Type.Order;
        var index = components.Count;
        // While the list is walked, a newcomer goes to the end: nobody is met twice, and none is missed later.
        if (walking == 0)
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
        if (walking == 0)
        {
            components.RemoveAt(index);
            return;
        }
        components[index] = null;
        hasGaps = true;
    }

    /// <summary>Calls the hook on all that have started and are not being destroyed.</summary>
    public void Run()
    {
        walking++;
        var count = components.Count;
        for (var i = 0; i < count; i++)
            if (components[i] is { IsStarted: true, IsDying: false } component) component.Call(hook);
        if (--walking == 0 && hasGaps) Tidy();
    }

    /// <summary>Tells all, started or not, of a change of the whole program.</summary>
    public void Tell(bool state)
    {
        walking++;
        var count = components.Count;
        for (var i = 0; i < count; i++) components[i]?.Call(hook, state);
        if (--walking == 0 && hasGaps) Tidy();
    }

    private void Tidy()
    {
        hasGaps = false;
        components.RemoveAll(component => component is null);
        // Newcomers of the walk stand at the end; a stable insertion brings them to their place.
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
