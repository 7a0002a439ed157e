/*
 * Keeps the arena's props in one dictionary, from creation to pickup or expiry. SetUpArena, the
 * refill methods and ScatterMeat choose kinds and places, and all go through CreateProps, which
 * assigns ids, stores the props and tells the scene. TryTakeProps checks a whole request first,
 * then ApplyPropEffect removes each prop and rewards the fish, and PushRemovedProps reports the
 * ids. Both refills do nothing outside a running round, so the phase must be Running before
 * SetUpArena is called.
 */
using DefProto;
using Tables;
using Point = System.Numerics.Vector2;
using Prop = DefProto.FishIO.Types.Props;

namespace Server;

/// <summary>Places energy, meat and power-ups in the arena, and lets fish pick them up.</summary>
public sealed partial class FishRoom
{
    private const int Energy = 1;
    private const int Meat = 2;
    /// <summary>
    /// Shield, SpeedUp and Magnet must keep consecutive numbers, because AddPowerUps draws one of
    /// them from that range.
    /// </summary>
    private const int Shield = 3;
    private const int SpeedUp = 4;
    private const int Magnet = 5;
    private const int Chest = 6;
    private const int Weed = 7;

    private const int Weeds = 14;
    private const float MagnetRange = 24;
    private const float TakeRange = 14;

    private static readonly TimeSpan PowerUpLifetime = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan MeatLifetime = TimeSpan.FromSeconds(20);

    private readonly Dictionary<long, Prop> props = [];

    /// <summary>
    /// Lets a fish pick up props. If this isn't allowed, the client must show them again, because it has already removed them.
    /// </summary>
    internal bool TryTakeProps(Player player, long fishId, IEnumerable<long> propIds)
    {
        // Ids that no longer exist yield null and are dropped by OfType, so a prop that is already
        // gone doesn't block the others. One existing prop out of reach rejects the whole request.
        var wanted = propIds.Distinct().Select(id => props.GetValueOrDefault(id)).OfType<Prop>().ToList();
        if (!IsRunning
            || !fish.TryGetValue(fishId, out var taker)
            || !ControlsFish(player, taker)
            || !wanted.TrueForAll(prop => CanReach(taker, prop)))
        {
            if (wanted.Count > 0) player.Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { wanted } });
            return false;
        }
        if (wanted.Count == 0) return false;
        foreach (var prop in wanted) ApplyPropEffect(taker, prop);
        PushRemovedProps(wanted);
        return true;
    }

    private bool CanBePickedUp(Prop prop) => Server.Tables.Get<TableFishIO_Props>()?.Find(prop.Type)?.CanPickup == true;

    /// <summary>
    /// The reach grows with the fish: at size 10 it is 10 / 2 + 14 = 19 from the fish's position.
    /// </summary>
    private bool CanReach(ArenaFish taker, Prop prop) =>
        CanBePickedUp(prop) && Point.Distance(taker.Position, GetPosition(prop)) <= taker.Size / 2 + TakeRange;

    private void ApplyPropEffect(ArenaFish taker, Prop prop)
    {
        // A magnet earlier in the same request may already have taken this prop. Its effect must
        // not be applied twice.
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
            case Magnet: UseMagnet(taker); break;
            case Chest:
                AddBuff(taker, FishBuff.Upgrade, 15);
                AddScore(taker, 5);
                break;
        }
    }

    /// <summary>Lets a fish with a magnet pick up all energy and meat around it.</summary>
    private void UseMagnet(ArenaFish taker)
    {
        // The list holds no magnets, so ApplyPropEffect can't lead back here. It is complete
        // before the loop removes anything from props.
        var near = props.Values.Where(
            prop => prop.Type is Energy or Meat && Point.Distance(taker.Position, GetPosition(prop)) <= MagnetRange).ToList();
        foreach (var prop in near) ApplyPropEffect(taker, prop);
        PushRemovedProps(near);
    }

    private void GiveEnergy(ArenaFish taker, float amount)
    {
        taker.Record.Energy = Math.Clamp(taker.Record.Energy + amount, 0, Rules.EnergyBarCapacity);
        Push("room.fishio.energy_push", new SCFishIOEnergyPush { FishId = taker.Record.Id, EnergyDelta = amount });
    }

    private void SetUpArena()
    {
        CreateProps(Enumerable.Range(0, Weeds).Select(_ => (Weed, new Point(Random.NextSingle() * info.MapWidth, 1.5f))), TimeSpan.Zero);
        AddEnergyProps(Rules.EnergyPointMaxCount * 2 / 3);
        AddPowerUps();
    }

    /// <summary>
    /// Fills up to the maximum only: with 95 of 100 present, a batch of 10 adds 5.
    /// </summary>
    private void AddEnergyProps(int count)
    {
        if (IsRunning)
            AddProps(Math.Min(count, Rules.EnergyPointMaxCount - props.Values.Count(prop => prop.Type == Energy)), Energy, TimeSpan.Zero);
    }

    private void AddPowerUps()
    {
        if (!IsRunning) return;
        // Chests left by bosses count too, so this can be zero or negative, and then the loop adds
        // nothing.
        var free = Rules.PropRefreshMaxCount - props.Values.Count(prop => prop.Type is Shield or SpeedUp or Magnet or Chest);
        // A chest comes up once in 6 draws, and the other three kinds share the rest equally.
        for (var i = Math.Min(free, Rules.PropBatchCount); i > 0; i--)
            AddProps(1, Random.Next(6) == 0 ? Chest : Random.Next(Shield, Magnet + 1), PowerUpLifetime);
    }

    /// <summary>
    /// Enumerable.Range throws on a negative count, so a count below zero becomes an empty batch.
    /// </summary>
    private void AddProps(int count, int propType, TimeSpan lifetime) =>
        CreateProps(Enumerable.Range(0, Math.Max(count, 0)).Select(_ => (propType, FindFreePlace())), lifetime);

    /// <summary>Scatters meat around a fish that was hit. A dead boss also leaves a chest.</summary>
    private void ScatterMeat(ArenaFish hitFish, int count, bool includesChest)
    {
        var range = Rules.FishMeatRange * hitFish.Record.FishScale;
        // The chest replaces the first piece: a count of 5 gives one chest and four pieces of
        // meat, and 0 gives nothing. With a chest, the meat also lasts 45 seconds instead of 20.
        CreateProps(Enumerable.Range(0, count).Select(number => (number == 0 && includesChest ? Chest : Meat,
            KeepInArena(hitFish.Position + new Point(Random.NextSingle() - 0.5f, Random.NextSingle() - 0.5f) * 2 * range, Border))),
            includesChest ? PowerUpLifetime : MeatLifetime);
    }

    private void CreateProps(IEnumerable<(int Kind, Point Place)> typesAndPlaces, TimeSpan lifetime)
    {
        // ToList runs the query once; enumerating it again would draw new ids. A DisppearTime of 0
        // means no expiry, otherwise it is a clock time: 20 seconds at 10,000 ms gives 30,000.
        var made = typesAndPlaces.Select(one => new Prop
        {
            Id = ++lastId,
            Type = one.Kind,
            Position = new Vector2 { X = one.Place.X, Y = one.Place.Y },
            DisppearTime = lifetime == TimeSpan.Zero ? 0 : Clock.Milliseconds + (long)lifetime.TotalMilliseconds,
            Rotation = one.Kind == Meat ? Random.Next(-40, 41) : 0,
        }).ToList();
        if (made.Count == 0) return;
        foreach (var prop in made) props.Add(prop.Id, prop);
        Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { made } });
    }

    /// <summary>Removes expired props. Clients do this by themselves, so they need no message.</summary>
    private void RemoveExpiredProps()
    {
        // Without the check for 0, energy and weeds would vanish on the next tick.
        foreach (var prop in props.Values.Where(prop => prop.DisppearTime != 0 && prop.DisppearTime <= Clock.Milliseconds).ToList())
            props.Remove(prop.Id);
    }

    private void PushRemovedProps(List<Prop> removedProps)
    {
        if (removedProps.Count > 0)
            Push("room.fishio.prop_push", new SCFishIOPropPush { DeletedPropId = { removedProps.Select(prop => prop.Id) } });
    }

    private static Point GetPosition(Prop prop) => new(prop.Position.X, prop.Position.Y);
}
