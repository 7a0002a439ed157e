using DefProto;
using Tables;
using Point = System.Numerics.Vector2;
using Prop = DefProto.FishIO.Types.Props;

namespace Server;

/// <summary>What floats in the arena and who gets it.</summary>
public sealed partial class FishRoom
{
    private const int Energy = 1;
    private const int Meat = 2;
    private const int Shield = 3;
    private const int SpeedUp = 4;
    private const int Magnet = 5;
    private const int Chest = 6;
    private const int Weed = 7;

    private const int Weeds = 14;
    private const float MagnetRange = 24;
    private const float TakeRange = 14;

    private static readonly TimeSpan TreatTime = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan MeatTime = TimeSpan.FromSeconds(20);

    private readonly Dictionary<long, Prop> props = [];

    /// <summary>A fish has touched something. What it may not have is there again for whoever has seen it go.</summary>
    internal bool Take(Player player, long fishId, IEnumerable<long> ids)
    {
        var wanted = ids.Distinct().Select(id => props.GetValueOrDefault(id)).OfType<Prop>().ToList();
        if (!IsRunning
            || !fish.TryGetValue(fishId, out var taker)
            || !Controls(player, taker)
            || !wanted.TrueForAll(prop => IsNear(taker, prop)))
        {
            if (wanted.Count > 0) player.Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { wanted } });
            return false;
        }
        if (wanted.Count == 0) return false;
        foreach (var prop in wanted) Consume(taker, prop);
        TellGone(wanted);
        return true;
    }

    private bool CanBeTaken(Prop prop) => Server.Tables.Get<TableFishIO_Props>()?.Find(prop.Type)?.CanPickup == true;

    private bool IsNear(ArenaFish taker, Prop prop) =>
        CanBeTaken(prop) && Point.Distance(taker.Position, At(prop)) <= taker.Size / 2 + TakeRange;

    private void Consume(ArenaFish taker, Prop prop)
    {
        if (!props.Remove(prop.Id)) return;
        switch (prop.Type)
        {
            case Energy: GiveEnergy(taker, 2); break;
            case Meat:
                GiveEnergy(taker, 4);
                AddScore(taker, 1);
                break;
            case Shield: AddBuff(taker, FishBuff.Shield, 8); break;
            case SpeedUp: AddBuff(taker, FishBuff.SpeedUp, 8, 1.5f); break;
            case Magnet: Attract(taker); break;
            case Chest:
                AddBuff(taker, FishBuff.Upgrade, 15);
                AddScore(taker, 5);
                break;
        }
    }

    /// <summary>All food around comes to the fish.</summary>
    private void Attract(ArenaFish taker)
    {
        var near = props.Values.Where(
            prop => prop.Type is Energy or Meat && Point.Distance(taker.Position, At(prop)) <= MagnetRange).ToList();
        foreach (var prop in near) Consume(taker, prop);
        TellGone(near);
    }

    private void GiveEnergy(ArenaFish taker, float amount)
    {
        taker.Record.Energy = Math.Clamp(taker.Record.Energy + amount, 0, Rules.EnergyBarCapacity);
        Push("room.fishio.energy_push", new SCFishIOEnergyPush { FishId = taker.Record.Id, EnergyDelta = amount });
    }

    private void Furnish()
    {
        Add(Enumerable.Range(0, Weeds).Select(_ => (Weed, new Point(Random.NextSingle() * info.MapWidth, 1.5f))), TimeSpan.Zero);
        AddEnergy(Rules.EnergyPointMaxCount * 2 / 3);
        AddTreats();
    }

    private void AddEnergy(int count)
    {
        if (IsRunning)
            AddProps(Math.Min(count, Rules.EnergyPointMaxCount - props.Values.Count(prop => prop.Type == Energy)), Energy, TimeSpan.Zero);
    }

    private void AddTreats()
    {
        if (!IsRunning) return;
        var free = Rules.PropRefreshMaxCount - props.Values.Count(prop => prop.Type is Shield or SpeedUp or Magnet or Chest);
        for (var i = Math.Min(free, Rules.PropBatchCount); i > 0; i--)
            AddProps(1, Random.Next(6) == 0 ? Chest : Random.Next(Shield, Magnet + 1), TreatTime);
    }

    private void AddProps(int count, int kind, TimeSpan life) =>
        Add(Enumerable.Range(0, Math.Max(count, 0)).Select(_ => (kind, FindRoom())), life);

    /// <summary>What is left of a fish drifts about where it was.</summary>
    private void Scatter(ArenaFish dead, int count, bool hasChest)
    {
        var range = Rules.FishMeatRange * dead.Record.FishScale;
        Add(Enumerable.Range(0, count).Select(number => (number == 0 && hasChest ? Chest : Meat,
            Clamp(dead.Position + new Point(Random.NextSingle() - 0.5f, Random.NextSingle() - 0.5f) * 2 * range, Border))),
            hasChest ? TreatTime : MeatTime);
    }

    private void Add(IEnumerable<(int Kind, Point Place)> what, TimeSpan life)
    {
        var made = what.Select(one => new Prop
        {
            Id = ++lastId,
            Type = one.Kind,
            Position = new Vector2 { X = one.Place.X, Y = one.Place.Y },
            DisppearTime = life == TimeSpan.Zero ? 0 : Clock.Milliseconds + (long)life.TotalMilliseconds,
            Rotation = one.Kind == Meat ? Random.Next(-40, 41) : 0,
        }).ToList();
        if (made.Count == 0) return;
        foreach (var prop in made) props.Add(prop.Id, prop);
        Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { made } });
    }

    /// <summary>Clients know by themselves when these vanish.</summary>
    private void DropSpoiled()
    {
        foreach (var prop in props.Values.Where(prop => prop.DisppearTime != 0 && prop.DisppearTime <= Clock.Milliseconds).ToList())
            props.Remove(prop.Id);
    }

    private void TellGone(List<Prop> gone)
    {
        if (gone.Count > 0) Push("room.fishio.prop_push", new SCFishIOPropPush { DeletedPropId = { gone.Select(prop => prop.Id) } });
    }

    private static Point At(Prop prop) => new(prop.Position.X, prop.Position.Y);
}
