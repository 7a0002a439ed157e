namespace Client;

/// <summary>The rules of a game, in its lobby.</summary>
public sealed class UIFormTeamHelp : Component, IHasWayOut
{
    public void Close() => Object.Destroy();

    public void LeaveByKey() => Close();
}
