namespace Client;

/// <summary>The rules of a game, in its lobby.</summary>
public sealed class UIFormTeamHelp : Component
{
    public void Close() => Object.Destroy();
}
