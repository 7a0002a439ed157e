/*
 * Holds the keys of park player events. EventDispatcher finds listeners by such strings, so two
 * constants with equal values would share their listeners.
 */
namespace Client;

/// <summary>Event names for players in the park.</summary>
public static partial class EventType
{
    public const string PlayerJoinScene = "player_join_scene";
    public const string PlayerExitScene = "exit_join_scene";
    public const string AvatarChanged = "avatar_changed";
    public const string SelfPlayerFirstSetPosition = "self_player_first_set_position";
    public const string SelfPlayerFennikSetPosition = "self_player_fen_nik_set_position";
    public const string TouchClick = "touch_click";
}
