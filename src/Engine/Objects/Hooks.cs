namespace Engine;

/// <summary>Calls methods such as OnStart and OnFrame on all components of a world.</summary>
internal sealed class Hooks
{
    private readonly HookList steps = new(Hook.Step);
    private readonly HookList frames = new(Hook.Frame);
    private readonly HookList afterFrames = new(Hook.AfterFrame);
    private readonly HookList pause = new(Hook.AppPause);
    private readonly List<Component> waiting = [];

    public void Add(Component component)
    {
        if (!component.IsStarted) waiting.Add(component);
        steps.Add(component);
        frames.Add(component);
        afterFrames.Add(component);
        pause.Add(component);
    }

    public void Remove(Component component)
    {
        steps.Remove(component);
        frames.Remove(component);
        afterFrames.Remove(component);
        pause.Remove(component);
    }

    /// <summary>Calls OnStart on all new components, including those that are created by another component's OnStart.</summary>
    public void CallOnStart()
    {
        for (var i = 0; i < waiting.Count; i++)
            if (waiting[i] is { IsRunning: true, IsStarted: false, IsDying: false } component) component.Start();
        waiting.Clear();
    }

    public void CallOnStep() => steps.Run();

    public void CallOnFrame() => frames.Run();

    public void CallOnAfterFrame() => afterFrames.Run();

    public void CallOnAppPause(bool isPaused) => pause.CallOnAppPause(isPaused);
}
