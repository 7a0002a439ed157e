/*
 * Names the messages that the sea battle's classes exchange through EventDispatcher. Senders and
 * listeners have to agree on the payload too: OnQuitBoat is heard with a boat's int ID,
 * SelfBoatGotoBaseStateChange with a bool, and OnSelfQuitBoat without any.
 */
namespace Client;

/// <summary>Event names for the park's sea battle.</summary>
public static partial class EventType
{
    public const string ParkBoatingInvite = "park_boating_invite";
    public const string SelfBoatOperatorUpdate = "self_boat_operator_update";
    public const string SelfBoatAttackStateChange = "self_boat_attack_state_change";
    public const string SelfBoatGotoBaseStateChange = "self_boat_goto_base_state_change";
    public const string SelfBoatWeaponChange = "self_boat_weapon_change";
    public const string SelfBoatHpChange = "self_boat_hp_change";
    public const string SelfBoatLevelChange = "self_boat_level_change";
    public const string OnSelfQuitBoat = "self_quit_boat";
    public const string OnQuitBoat = "quit_boat";
    public const string BoatingRankUpdate = "boating_rank_update";
}
