/*
 * Holds the keys that connect senders and listeners of Bomb Cat events, three of which GameService
 * dispatches when the server pushes a message.
 */
namespace Client;

/// <summary>Names of the events in the card game Bomb Cat.</summary>
public static partial class EventType
{
    public const string SubGameBombCatInfoPush = "subgame_bomb_cat_info_push";
    public const string SubGameBombCatStart = "subgame_bomb_cat_start";
    public const string SubGameBombCatDataUpdate = "subgame_bomb_cat_data_update";
    public const string SubGameBombCatAgainPush = "subgame_bomb_cat_again_push";
    /// <summary>
    /// Dispatched without data, so its listeners take no argument.
    /// </summary>
    public const string SubGameBombCatExitPush = "subgame_bomb_cat_exit_push";
    public const string SubGameBombCatEndSpectator = "subgame_bomb_cat_end_spectator";
}
