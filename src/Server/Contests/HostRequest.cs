namespace Server;

/// <summary>What a player can ask the contest host for in the chat.</summary>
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
