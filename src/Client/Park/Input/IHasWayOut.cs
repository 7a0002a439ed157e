namespace Client;

/// <summary>A window that keeps the player busy and has a button to leave by: the Escape key presses it.</summary>
public interface IHasWayOut
{
    void LeaveByKey();
}
