namespace Client;

/// <summary>What lies before everything else without darkening it, and has a button to leave by: the Escape key presses it.</summary>
public interface IHasWayOut
{
    void LeaveByKey();
}
