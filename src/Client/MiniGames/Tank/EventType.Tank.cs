/*
 * Gives the string keys for tank battle events. GameService dispatches several of them with the
 * received push message as the argument, so a listener must expect that message type, and the
 * values must stay distinct.
 */
namespace Client;

/// <summary>Event names for the tank battle.</summary>
public static partial class EventType
{
    public const string TankBattleInfoPush = "tankbattle_info_push";
    public const string TankBattleMapUpdatePush = "tankbattle_map_update_push";
    public const string TankBattleTankPush = "tankbattle_tank_push";
    public const string TankBattleBulletPush = "tankbattle_bullet_push";
    public const string TankBattleBulletHit = "tankbattle_bullet_hit";
    public const string TankBattleGiftShowGift = "tankbattle_show_gift";
    public const string TankBattleAgainPush = "tankbattle_again_push";
    public const string TankBattleNewLevel = "tankbattle_new_level";
    public const string TankBattleSettlePass = "tankbattle_settle_pass";
}
