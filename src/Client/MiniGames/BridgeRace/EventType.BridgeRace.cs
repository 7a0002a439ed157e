/*
 * Serves as the keys under which the bridge race's events pass through EventDispatcher.
 * GameService dispatches the six whose names end in Push, each with the server's message as its
 * argument, so listeners must expect that message type.
 */
namespace Client;

/// <summary>Names of the events in the bridge race.</summary>
public static partial class EventType
{
    public const string BridgeRaceUpdatePush = "bridgerace_update_push";
    public const string BridgeRaceEndPush = "bridgerace_end_push";
    public const string BridgeRaceRankPush = "bridgerace_rank_push";
    public const string BridgeRaceEventPush = "bridgerace_event_push";
    public const string BridgeRaceExitPush = "bridgerace_exit_push";
    public const string BridgeRaceAgainPush = "bridgerace_again_push";
    public const string BridgeRaceRankUpdate = "bridgerace_rank_update";
    public const string BridgeRaceShowGift = "bridgerace_show_gift";
    public const string BridgeRaceGiftClose = "bridgerace_gift_clsoe";
}
