/*
 * Defines the string keys under which contest windows and score displays register with
 * EventDispatcher.
 */
namespace Client;

/// <summary>Event names for contests, the stage and gifts.</summary>
public static partial class EventType
{
    /// <summary>
    /// Listeners get the previous ActivityState as the argument and read the new one from
    /// DataManager.
    /// </summary>
    public const string ActivityStateChanged = "activity_state_changed";
    public const string ActivityRoleChanged = "activity_role_changed";
    /// <summary>
    /// Listeners get the id of the changed team as an int, so a window can skip teams that it
    /// doesn't show.
    /// </summary>
    public const string ActivityTeamInfoChanged = "activity_team_info_changed";
    public const string ActivityAddTeam = "activity_team_add";
    public const string ActivityRemoveTeam = "activity_team_remove";
    public const string ActivityRemoveSelfTeam = "activity_selfteam_remove";
    public const string ActivityInviteeTeam = "activity_invitee_team";
    public const string ActivitySelfTeamChanged = "activity_self_team_changed";
    public const string ActivityBanSelfVoice = "activity_ban_self_voice";
    public const string StageStateChanged = "stage_state_changed";
    public const string StagePlayerChange = "stage_players_change";
    public const string SelfEnterStage = "self_enter_stage";
    public const string SelfExitStage = "self_exit_stage";
    public const string OnFennikGiftEvent = "on_fennik_gift_event";
}
