/*
 * Gives the asset paths of the prefabs for the duel's invitation, main panel and settlement.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIDuelInvite = "Assets/GameRes/NewUI/Duel/Prefabs/duel_invite.prefab";
    public const string UIDuelPanel = "Assets/GameRes/NewUI/Duel/Prefabs/duel_panel.prefab";
    public const string UIDuelSettlement = "Assets/GameRes/NewUI/Duel/Prefabs/duel_settlement.prefab";
}
