/*
 * Gives the prefab paths for forming teams: the list of teams, the window for inviting players,
 * and the card with received invitations.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIAppleContestTeamsInfo = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_teams_info.prefab";
    public const string UIAppleContestInvited = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_invited_player.prefab";
    public const string UIAppleContestInvitee = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_invitee.prefab";
}
