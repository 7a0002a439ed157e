using DefProto;
using Record = DefProto.BridgeRace.Types.Player;

namespace Server;

/// <summary>Somebody in a bridge race, with what their record doesn't tell the players.</summary>
internal sealed class Racer(Player person, Record record)
{
    public Player Person => person;

    public Record Record => record;

    public long LastBuild { get; set; }

    /// <summary>Nothing can hit the racer before this moment: they still lie on the ground.</summary>
    public long DownUntil { get; set; }

    public int Collected { get; set; }

    /// <summary>Bricks that the racer has laid, on the stairs of each level.</summary>
    public int[] Laid { get; } = new int[2];

    /// <summary>When the racer was last told that their mate waits for them.</summary>
    public long LastCall { get; set; }

    public int Hits { get; set; }

    public int Doors { get; set; }

    public bool IsInvincible(long now) => record.Buffs.Any(buff => buff.Deadline >= now && buff.IsInvincibility > 0);

    /// <summary>How many bricks the racer gets for one.</summary>
    public int Luck(long now) =>
        (int)MathF.Round(
            record.Buffs.Where(
                buff => buff.Deadline >= now && buff.MultiplePickup > 0).Aggregate(1f, (product, buff) => product * buff.MultiplePickup));
}
