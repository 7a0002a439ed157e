/*
 * Names the prefabs for match groups and team invitations by their asset paths, which UIManager
 * takes to open a window.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkourMatchGame = "Assets/GameRes/UI/Parkour/Prefabs/parkour_matchgame.prefab";
    public const string UIParkourMatchModel = "Assets/GameRes/UI/Parkour/Prefabs/parkour_matchmodel.prefab";
    public const string UIMatchConfrim = "Assets/GameRes/UI/Parkour/Prefabs/parkour_matchconfirm.prefab";
    public const string UICommonTeamInvitee = "Assets/GameRes/UI/Common/Prefabs/common_team_invitee.prefab";
}
