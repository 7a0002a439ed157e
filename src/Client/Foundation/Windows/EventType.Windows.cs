namespace Client;

/// <summary>What the windows announce.</summary>
public static partial class EventType
{
    /// <summary>The player has pressed Escape, and no window stands in front that it would close.</summary>
    public const string LeavePressed = "leave_pressed";
}
