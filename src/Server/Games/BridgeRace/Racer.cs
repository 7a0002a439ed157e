using DefProto;
using Record = DefProto.BridgeRace.Types.Player;

namespace Server;

/// <summary>A player or resident in a bridge race, with data that the clients don't need.</summary>
internal sealed class Racer(Player person, Record record)
{
    public Player Person => person;

    public Record Record => record;

    public long LastBrickTime { get; set; }

    /// <summary>When the racer gets up after a fall, in milliseconds. Until then, they can't be hit again.</summary>
    public long DownUntil { get; set; }

    public int BricksCollected { get; set; }

    /// <summary>Number of bricks that the racer has laid on each level.</summary>
    public int[] BricksLaid { get; } = new int[2];

    /// <summary>When the racer was last told that their teammate is waiting for them, in milliseconds.</summary>
    public long LastReminderTime { get; set; }

    public int HitCount { get; set; }

    public int DoorsPassed { get; set; }

    public bool IsInvincible(long now) => record.Buffs.Any(buff => buff.Deadline >= now && buff.IsInvincibility > 0);

    /// <summary>Returns how many bricks the racer gets for each one that they pick up.</summary>
    public int GetBricksPerPickup(long now) =>
        (int)MathF.Round(
            record.Buffs.Where(
                buff => buff.Deadline >= now && buff.MultiplePickup > 0).Aggregate(1f, (product, buff) => product * buff.MultiplePickup));
}
