namespace Server;

/// <summary>What a player may want of the host in the woods.</summary>
public enum HostRequest
{
    None,
    Host,
    NotHost,
    OpenStage,
    CloseStage,
    Games,
    Rules,
    Join,
    Length,
    Wait,
    Game,
    OtherGame,
}
