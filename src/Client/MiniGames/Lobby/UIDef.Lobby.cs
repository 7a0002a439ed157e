/*
 * Holds the prefab paths that UIManager.OpenPopWindow receives for the lobby's pop-up windows.
 */
namespace Client;

public static partial class UIDef
{
    public const string UISubGameSelect = "Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_select.prefab";
    public const string UILobbyInvite = "Assets/GameRes/NewUI/CommonPop/Prefabs/lobby_invite.prefab";
}
