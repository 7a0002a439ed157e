namespace Client;

/// <summary>Shows the rules of a mini-game in its lobby.</summary>
public sealed class UIFormTeamHelp : Component
{
    public void Close() => Object.Destroy();
}
