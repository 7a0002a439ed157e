/*
 * Defines event names as constants, which the compiler copies into the code that uses them, so
 * dependent assemblies must be rebuilt after a change.
 */
namespace Client;

/// <summary>Names of the events about the player and the current scene.</summary>
public static partial class EventType
{
    public const string AvatarDataChanged = "avatar_data_changed";
    public const string HostPlayerUpdate = "host_player_update";
    public const string MoneyChanged = "money_changed";
    public const string SceneInvitee = "scene_invitee";
    /// <summary>
    /// This value isn't the snake-case form of its constant's name, unlike the others here.
    /// </summary>
    public const string CPLogin = "couple_login";
    public const string EnterScene = "enter_scene";
    public const string ExitScene = "exit_scene";
    public const string PropCountChange = "prop_count_change";
    public const string FeatureStateChange = "feature_state_change";
    public const string FennikVoiceRoomStateChange = "fennik_voice_room_state_change";
}
