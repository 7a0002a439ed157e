using DefProto;
using Tables;
using Bridge = DefProto.BridgeRace.Types.Bridge;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Phase = DefProto.BridgeRace.Types.Phase;

namespace Server;

/// <summary>What racers do, and who wins.</summary>
public sealed partial class BridgeRaceRoom
{
    private const int BuildPause = 60;
    private const int CallPause = 10_000;
    private const int TimeDown = 1500;
    private const int Protection = 1;

    /// <summary>So long teams of residents stay near the best team that has a player, and so many bricks they may lead by then.</summary>
    private const long CloseTime = 90_000;
    private const int LongestLead = 20;

    /// <summary>The first to touch a brick or to pass a door gets it.</summary>
    internal bool PickUp(Player player, long racerId, long id)
    {
        if (!IsRunning || FindControlled(player, racerId) is not { } racer) return false;
        var record = racer.Record;
        if (bricks.Remove(id))
        {
            record.Bricks += racer.Luck(Clock.Milliseconds);
            racer.Collected++;
        }
        else if (doors.Remove(id, out var door))
        {
            racer.Doors++;
            record.Bricks += door.Buff.AddBricks;
            if (door.Buff.AddBricks == 0) Give(racer, MakeBuff(Server.Tables.Get<TableBridgeRace_Props>()!.Find(door.TemplateId)!.Buff));
        }
        else return false;
        Push(
            "room.bridgerace.event_push",
            new SCBridgeRaceEvent { Pickups = { new SCBridgeRaceEvent.Types.Pickup { Id = id, PlayerId = racerId } } });
        Tell(racer);
        return true;
    }

    /// <summary>Lays one brick. The first makes the bridge the team's own; it has one on each level.</summary>
    internal Bridge? Build(Player player, long racerId, long bridgeId)
    {
        var now = Clock.Milliseconds;
        if (!IsRunning || FindControlled(player, racerId) is not { Record.Bricks: > 0 } racer || now - racer.LastBuild < BuildPause)
            return null;
        if (!bridges.TryGetValue(bridgeId, out var bridge) || bridge.CurBricks >= bridge.NeedBricks) return null;
        var team = racer.Record.TeamId;
        if (bridge.TeamId != team && (bridge.TeamId != 0 || FindBridge(team, bridge.LevelId) is not null)) return null;
        if (bridge.LevelId > 1 && !HasBridge(team, bridge.LevelId - 1)) return null;
        if (FindAwaited(racer, bridge) is { } mate)
        {
            // Whoever is laying bricks need not be told.
            if (now - Math.Max(mate.LastCall, mate.LastBuild) < CallPause) return null;
            mate.LastCall = now;
            Notices.ShowToast(mate.Person, "队友在楼梯上等你一起铺");
            return null;
        }
        if (LeadsTooFar(teams[team - 1])) return null;
        racer.LastBuild = now;
        racer.Record.Bricks--;
        bridge.TeamId = team;
        bridge.CurBricks++;
        teams[team - 1].Laid++;
        racer.Laid[bridge.LevelId - 1]++;
        Tell(racer, bridge);
        if (bridge.CurBricks == bridge.NeedBricks || bridge.CurBricks % 5 == 0) TellRanks();
        return bridge;
    }

    /// <summary>Two friends who play it for the first time should have a race. Each team has a lead of its own, or all would stand level.</summary>
    private bool LeadsTooFar(BridgeTeam team)
    {
        if (Clock.Milliseconds >= beginDeadline + CloseTime) return false;
        var played = racers.Values.Where(racer => racer is { Person: not Resident, Record.IsOnline: > 0 })
            .Select(racer => teams[racer.Record.TeamId - 1])
            .ToList();
        return played.Count > 0 && !played.Contains(team) && team.Laid >= played.Max(other => other.Laid) + LongestLead - team.Id * 4;
    }

    /// <summary>A resident doesn't win alone: the larger part of all stairs is left to the player of the team.</summary>
    private Racer? FindAwaited(Racer racer, Bridge bridge)
    {
        var (share, level) = (bridge.NeedBricks * 2 / 5, bridge.LevelId - 1);
        if (racer.Person is not Resident || racer.Laid[level] < share) return null;
        return racers.Values.FirstOrDefault(
            mate =>
                mate.Record.TeamId == racer.Record.TeamId
                    && mate is { Person: not Resident, Record.IsOnline: > 0 }
                    && mate.Laid[level] < bridge.NeedBricks - share);
    }

    /// <summary>Somebody has come to the end: the others have a little time left.</summary>
    internal bool Finish(Player player, long racerId)
    {
        if (!IsRunning || FindControlled(player, racerId) is not { } racer) return false;
        var team = teams[racer.Record.TeamId - 1];
        if (team.Place > 0 || !HasBridge(team.Id, BridgeLevels)) return false;
        team.Place = teams.Max(other => other.Place) + 1;
        TellRanks();
        if (endDeadline == 0)
        {
            endDeadline = Clock.Milliseconds + Rules.EndCountDown * 1000L;
            After(TimeSpan.FromSeconds(Rules.EndCountDown), Settle);
        }
        if (teams.All(other => other.Place > 0)) Settle();
        else Push("room.bridgerace.update_push", News());
        return true;
    }

    /// <summary>A machine has hit somebody: they fall, lose bricks, and are safe for a moment.</summary>
    internal bool Hit(Player player, long racerId, long machineId, DefProto.Vector3? direction)
    {
        var now = Clock.Milliseconds;
        if (!IsRunning || FindControlled(player, racerId) is not { } racer || !machines.TryGetValue(machineId, out var machine))
            return false;
        if (now < racer.DownUntil || racer.IsInvincible(now) || machine.Type == MachineType.Mtmarsh) return false;
        var row = FindRow(machine.Type);
        if (machine.Type == MachineType.Mtspikes && !IsUp(machine, row, now)) return false;
        if (machine.Type == MachineType.Mtbomb && now < machine.Deadline) return false;
        var lost = (int)MathF.Ceiling(racer.Record.Bricks * row.BricksLostPercent);
        racer.Record.Bricks -= lost;
        racer.DownUntil = now + TimeDown;
        racer.Hits++;
        Give(racer, MakeBuff(Protection));
        Push("room.bridgerace.event_push", new SCBridgeRaceEvent
        {
            Machines =
            {
                new SCBridgeRaceEvent.Types.Machine
                {
                    Id = machineId, PlayerId = racerId, Type = (int)machine.Type,
                    Position = machine.Position, Direction = Shorten(direction), LostBricks = lost,
                },
            },
        });
        Tell(racer);
        return true;
    }

    private static bool IsUp(BridgeRace.Types.Machine machine, TableBridgeRace_Machine row, long now)
    {
        var half = (long)(row.SwitchTime * 1000);
        var passed = now - machine.StartTimestamp
            + (machine.SpikesInitialState == BridgeRace.Types.Machine.Types.SpikesState.Show ? half : 0);
        return half > 0 && passed % (half * 2) > half;
    }

    /// <summary>Nobody is thrown farther than a machine can.</summary>
    private static DefProto.Vector3 Shorten(DefProto.Vector3? direction)
    {
        if (direction is null) return new DefProto.Vector3();
        var length = MathF.Sqrt(direction.X * direction.X + direction.Y * direction.Y + direction.Z * direction.Z);
        if (!float.IsFinite(length)) return new DefProto.Vector3();
        return length <= 1
            ? direction
            : new DefProto.Vector3 { X = direction.X / length, Y = direction.Y / length, Z = direction.Z / length };
    }

    private void Give(Racer racer, BridgeRace.Types.Buff buff)
    {
        var buffs = racer.Record.Buffs;
        foreach (var old in buffs.Where(old => old.Deadline < Clock.Milliseconds).ToList()) buffs.Remove(old);
        buffs.Add(buff);
    }

    private Bridge? FindBridge(int team, int level) =>
        bridges.Values.FirstOrDefault(bridge => bridge.TeamId == team && bridge.LevelId == level);

    private bool HasBridge(int team, int level) => FindBridge(team, level) is { } bridge && bridge.CurBricks >= bridge.NeedBricks;

    private void Tell(Racer racer, Bridge? bridge = null)
    {
        var news = News();
        news.Players.Add(racer.Record);
        if (bridge is not null) news.Bridges.Add(bridge);
        Push("room.bridgerace.update_push", news);
    }

    private void TellRanks() => Push("room.bridgerace.rank_push", new SCBridgeRaceRankUpdate { Ranks = { Rank() } });

    private IEnumerable<BridgeRace.Types.Rank> Rank() =>
        teams.OrderByDescending(team => team.Points).Select(
            (team, index) => new BridgeRace.Types.Rank { Rank_ = index + 1, TeamId = team.Id, Point = team.Points });

    private void Settle()
    {
        if (phase != Phase.Running) return;
        phase = Phase.Settle;
        result = new SCBridgeRaceEnd { Ranks = { Rank() } };
        result.WinnerTeamId = result.Ranks[0].TeamId;
        foreach (var guest in HumanPlayers)
            result.Gifts.Add(guest.Uid, new SCBridgeRaceEnd.Types.EndGift { List = { OfferTo(racers[guest.Uid]) } });
        Push("room.bridgerace.end_push", result);
        Settle(result.Ranks.SelectMany(rank => racers.Values.Where(racer => racer.Record.TeamId == rank.TeamId)
            .Select(racer => new GameResult(racer.Person.Uid, rank.Rank_, (int)rank.Point))).ToList());
    }

    protected override IEnumerable<Player> MatesOf(long player) =>
        racers.Values.Where(other => other.Record.TeamId == racers[player].Record.TeamId).Select(other => other.Person);

    /// <summary>Who has collected, suffered or changed a lot can give the mate something for it.</summary>
    private IEnumerable<BridgeRace.Types.Gift> OfferTo(Racer racer)
    {
        var rules = Rules;
        var earned = new[]
        {
            racer.Collected >= rules.BricksGiftCondition, racer.Hits >= rules.MachineHitGiftCondition,
            racer.Doors >= rules.BuffGiftCondition
        };
        foreach (var row in Server.Tables.Get<TableBridgeRace_Gift>()!.Rows)
        {
            if (!earned.ElementAtOrDefault(row.GiftType - 1) || OfferThanks(racer.Person.Uid, row.GiftID, row.Discount) is not { } offer)
                continue;
            yield return new BridgeRace.Types.Gift
            {
                GiftId = offer.Id, OriginPrice = offer.OriginalPrice, DiscountPrice = offer.Price, Discount = offer.Discount,
                AvailableTimes = 1
            };
        }
    }
}
