/*
 * Names the fish arena's events for EventDispatcher, which matches senders and listeners by these
 * strings. Both sides should use the constants, and two events must not share a value, or
 * listeners would receive the wrong event.
 */
namespace Client;

/// <summary>Events of the fish arena, a mini-game.</summary>
public static partial class EventType
{
    public const string FishIOInfoPush = "fishio_info_push";
    public const string FishIOBossPush = "fishio_boss_push";
    public const string FishIORankPush = "fishio_rank_push";
    public const string FishIOPropPush = "fishio_prop_push";
    public const string FishIOHitPush = "fishio_hit_push";
    public const string FishIOFishPush = "fishio_fish_push";
    /// <summary>
    /// Carries a bool: true makes FishAI start its states on this client, false makes it drop the
    /// current one.
    /// </summary>
    public const string FishIOHostChange = "fishio_host_change";
    public const string FishIOGameStart = "fishio_game_start";
    public const string FishIOGameOver = "fishio_game_over";
    public const string FishIOEnergyChange = "fishio_energy_change";
    public const string FishIOAgainPush = "fishio_again_push";
    public const string FishIOShowGift = "fishio_show_gift";
    public const string FishIOGiftClose = "fishio_gift_clsoe";
    public const string FishIOFishDeath = "fishio_fish_death";
    public const string FishIORankChange = "fishio_rank_change";
    public const string FishIOKillEvent = "fishio_kill_event";
}
