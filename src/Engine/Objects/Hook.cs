namespace Engine;

/// <summary>The methods that a component class can override, such as OnStart and OnFrame.</summary>
[Flags]
internal enum Hook
{
    None = 0,
    Create = 1,
    Enable = 2,
    Start = 4,
    Step = 8,
    Frame = 16,
    AfterFrame = 32,
    Disable = 64,
    Destroy = 128,
    AppPause = 256,
}
