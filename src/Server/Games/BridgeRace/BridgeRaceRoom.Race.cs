/*
 * Applies what racers' clients report during a round (pick-ups, laid bricks, reaching the finish,
 * trap hits) and settles the result. Each action checks that the race is running and that the
 * caller controls the racer, then changes the state shared by the whole room and pushes it to the
 * clients. Laid bricks and finish places feed the team points, by which RankTeams sorts. The first
 * finish sets endDeadline and schedules EndRace, which Begin has also scheduled as a time limit.
 * EndRace moves the phase to Settle, and from then on IsRunning refuses further actions.
 */
using DefProto;
using Tables;
using Bridge = DefProto.BridgeRace.Types.Bridge;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Phase = DefProto.BridgeRace.Types.Phase;

namespace Server;

/// <summary>Handles the actions of the racers, and decides which team wins.</summary>
public sealed partial class BridgeRaceRoom
{
    /// <summary>
    /// Shortest time between two bricks of the same racer, in milliseconds.
    /// </summary>
    private const int BrickPause = 60;
    private const int ReminderPause = 10_000;
    private const int FallTime = 1500;
    /// <summary>
    /// Id given to CreateBuff for the buff that a racer receives after a trap hit.
    /// </summary>
    private const int Protection = 1;

    /// <summary>Teams of residents wait for slower human players only during this time after the start, in milliseconds.</summary>
    private const long CloseRaceTime = 90_000;
    /// <summary>
    /// Lead in bricks at which a resident team waits, before MustWaitForPlayers subtracts 4 per
    /// team id.
    /// </summary>
    private const int MaxLead = 20;

    /// <summary>Gives a brick, or the effect of a door, to the first racer who reaches it.</summary>
    internal bool TryPickUp(Player player, long racerId, long objectId)
    {
        if (!IsRunning || FindControlledRacer(player, racerId) is not { } racer) return false;
        var record = racer.Record;
        // Remove both tests and takes the object, so a second racer who reports the same id gets
        // false.
        if (bricks.Remove(objectId))
        {
            // The factor is the rounded product of the active pick-up buffs, or 1 without any:
            // buffs of 2 and 1.5 give 3 bricks. BricksCollected still rises by only 1, because the
            // gift condition counts pick-ups.
            record.Bricks += racer.GetBricksPerPickup(Clock.Milliseconds);
            racer.BricksCollected++;
        }
        else if (doors.Remove(objectId, out var door))
        {
            racer.DoorsPassed++;
            record.Bricks += door.Buff.AddBricks;
            // A door that adds no bricks gives the buff from its props row instead.
            if (door.Buff.AddBricks == 0)
                AddBuff(racer, CreateBuff(Server.Tables.Get<TableBridgeRace_Props>()!.Find(door.TemplateId)!.Buff));
        }
        else return false;
        Push(
            "room.bridgerace.event_push",
            new SCBridgeRaceEvent { Pickups = { new SCBridgeRaceEvent.Types.Pickup { Id = objectId, PlayerId = racerId } } });
        PushRacer(racer);
        return true;
    }

    /// <summary>
    /// Lays one brick on a bridge. The first brick claims the bridge for the team, which can own one bridge on each level.
    /// </summary>
    internal Bridge? LayBrick(Player player, long racerId, long bridgeId)
    {
        var now = Clock.Milliseconds;
        // LastBrickTime changes only when a brick is really laid, so refused attempts don't
        // prolong the pause.
        if (!IsRunning || FindControlledRacer(player, racerId) is not { Record.Bricks: > 0 } racer
            || now - racer.LastBrickTime < BrickPause)
            return null;
        if (!bridges.TryGetValue(bridgeId, out var bridge) || bridge.CurBricks >= bridge.NeedBricks) return null;
        var team = racer.Record.TeamId;
        // TeamId 0 means unclaimed. A team may continue its own bridge, but may claim a free one
        // only if it has none on this level.
        if (bridge.TeamId != team && (bridge.TeamId != 0 || FindBridge(team, bridge.LevelId) is not null)) return null;
        if (bridge.LevelId > 1 && !HasFinishedBridge(team, bridge.LevelId - 1)) return null;
        if (FindAwaitedTeammate(racer, bridge) is { } mate)
        {
            // Remind the teammate to lay bricks, but not too often.
            if (now - Math.Max(mate.LastReminderTime, mate.LastBrickTime) < ReminderPause) return null;
            mate.LastReminderTime = now;
            Notices.ShowToast(mate.Person, "队友在楼梯上等你一起铺");
            return null;
        }
        // This is the last check before anything changes, so a refusal costs the racer no brick.
        // Team ids start at 1, hence the index.
        if (MustWaitForPlayers(teams[team - 1])) return null;
        racer.LastBrickTime = now;
        racer.Record.Bricks--;
        bridge.TeamId = team;
        bridge.CurBricks++;
        teams[team - 1].BricksLaid++;
        racer.BricksLaid[bridge.LevelId - 1]++;
        PushRacer(racer, bridge);
        // Points change with each brick, but ranks go out only at every fifth one and on
        // completion. A bridge of 12 bricks triggers this at 5, 10 and 12.
        if (bridge.CurBricks == bridge.NeedBricks || bridge.CurBricks % 5 == 0) PushRanks();
        return bridge;
    }

    /// <summary>
    /// Returns whether a team of residents is too far ahead and must wait. The limit differs, so that the teams don't all stop at the same
    /// point.
    /// </summary>
    private bool MustWaitForPlayers(BridgeTeam team)
    {
        if (Clock.Milliseconds >= beginDeadline + CloseRaceTime) return false;
        // Teams with at least one human online. A team with two humans appears twice, which
        // changes neither Contains nor Max.
        var played = racers.Values.Where(racer => racer is { Person: not Resident, Record.IsOnline: > 0 })
            .Select(racer => teams[racer.Record.TeamId - 1])
            .ToList();
        // Without humans online nobody waits, and the count check also keeps Max from throwing on
        // an empty list. If the best human team has laid 10 bricks, team 1 stops at 10 + 20 - 4 =
        // 26 and team 2 at 22.
        return played.Count > 0 && !played.Contains(team)
            && team.BricksLaid >= played.Max(other => other.BricksLaid) + MaxLead - team.Id * 4;
    }

    /// <summary>Returns the human teammate for whom a resident must wait before laying more bricks, or null.</summary>
    private Racer? FindAwaitedTeammate(Racer racer, Bridge bridge)
    {
        // The resident's share is two fifths, rounded down; the human is expected to lay the rest.
        // For 30 bricks, the resident pauses after 12 until the human has laid 18.
        var (share, level) = (bridge.NeedBricks * 2 / 5, bridge.LevelId - 1);
        if (racer.Person is not Resident || racer.BricksLaid[level] < share) return null;
        return racers.Values.FirstOrDefault(
            mate =>
                mate.Record.TeamId == racer.Record.TeamId
                    && mate is { Person: not Resident, Record.IsOnline: > 0 }
                    && mate.BricksLaid[level] < bridge.NeedBricks - share);
    }

    /// <summary>Records that a racer's team has reached the finish. The first team to do so starts the final countdown.</summary>
    internal bool TryRecordFinish(Player player, long racerId)
    {
        if (!IsRunning || FindControlledRacer(player, racerId) is not { } racer) return false;
        var team = teams[racer.Record.TeamId - 1];
        // The finish counts once per team, so a teammate who arrives later gets false.
        if (team.FinishPlace > 0 || !HasFinishedBridge(team.Id, BridgeLevels)) return false;
        // Places start at 1, since unfinished teams hold 0. This must precede PushRanks, because
        // the points include the finish prize.
        team.FinishPlace = teams.Max(other => other.FinishPlace) + 1;
        PushRanks();
        if (endDeadline == 0)
        {
            // Only the first finish sets the deadline; later ones don't extend it.
            endDeadline = Clock.Milliseconds + Rules.EndCountDown * 1000L;
            RunAfter(TimeSpan.FromSeconds(Rules.EndCountDown), EndRace);
        }
        // If EndRace runs early here, the scheduled call later finds another phase and does
        // nothing. Otherwise, the update tells the clients the deadline.
        if (teams.All(other => other.FinishPlace > 0)) EndRace();
        else Push("room.bridgerace.update_push", CreateUpdate());
        return true;
    }

    /// <summary>Handles a trap that has hit a racer, who falls and loses some bricks.</summary>
    internal bool TryApplyTrapHit(Player player, long racerId, long trapId, DefProto.Vector3? direction)
    {
        var now = Clock.Milliseconds;
        if (!IsRunning || FindControlledRacer(player, racerId) is not { } racer || !traps.TryGetValue(trapId, out var machine))
            return false;
        // A racer who is down or invincible can't be hit, and a marsh never causes a fall or a
        // loss here.
        if (now < racer.DownUntil || racer.IsInvincible(now) || machine.Type == MachineType.Mtmarsh) return false;
        var row = FindTrapRow(machine.Type);
        if (machine.Type == MachineType.Mtspikes && !AreSpikesUp(machine, row, now)) return false;
        if (machine.Type == MachineType.Mtbomb && now < machine.Deadline) return false;
        // BricksLostPercent is used as a fraction, and the loss is rounded up: 7 bricks at 0.3
        // lose 3.
        var lost = (int)MathF.Ceiling(racer.Record.Bricks * row.BricksLostPercent);
        racer.Record.Bricks -= lost;
        racer.DownUntil = now + FallTime;
        racer.HitCount++;
        AddBuff(racer, CreateBuff(Protection));
        Push("room.bridgerace.event_push", new SCBridgeRaceEvent
        {
            Machines =
            {
                new SCBridgeRaceEvent.Types.Machine
                {
                    Id = trapId, PlayerId = racerId, Type = (int)machine.Type,
                    Position = machine.Position, Direction = LimitLength(direction), LostBricks = lost,
                },
            },
        });
        PushRacer(racer);
        return true;
    }

    /// <summary>
    /// Spikes alternate between down and up, each for SwitchTime seconds. With 2 seconds, a trap
    /// that starts hidden is down at 500 ms, up at 2500 ms and down again at 4500 ms. One that
    /// starts shown is shifted by half a cycle, so it is up at 500 ms. A switch time of 0 means
    /// never up, and testing it first avoids a division by zero.
    /// </summary>
    private static bool AreSpikesUp(BridgeRace.Types.Machine trap, TableBridgeRace_Machine row, long now)
    {
        var half = (long)(row.SwitchTime * 1000);
        var passed = now - trap.StartTimestamp
            + (trap.SpikesInitialState == BridgeRace.Types.Machine.Types.SpikesState.Show ? half : 0);
        return half > 0 && passed % (half * 2) > half;
    }

    /// <summary>Limits the length of a direction to 1, because a client could otherwise throw a racer too far.</summary>
    private static DefProto.Vector3 LimitLength(DefProto.Vector3? direction)
    {
        if (direction is null) return new DefProto.Vector3();
        var length = MathF.Sqrt(direction.X * direction.X + direction.Y * direction.Y + direction.Z * direction.Z);
        // NaN, infinite or overflowing components can't be scaled, so they give a zero vector, as
        // a missing direction does.
        if (!float.IsFinite(length)) return new DefProto.Vector3();
        return length <= 1
            ? direction
            : new DefProto.Vector3 { X = direction.X / length, Y = direction.Y / length, Z = direction.Z / length };
    }

    private void AddBuff(Racer racer, BridgeRace.Types.Buff buff)
    {
        var buffs = racer.Record.Buffs;
        // ToList is needed because removing from the list while enumerating it would throw. A buff
        // whose deadline is right now stays, as Racer still counts it as active.
        foreach (var old in buffs.Where(old => old.Deadline < Clock.Milliseconds).ToList()) buffs.Remove(old);
        buffs.Add(buff);
    }

    /// <summary>
    /// LayBrick lets a team own only one bridge per level, so the first match is the only one.
    /// </summary>
    private Bridge? FindBridge(int teamId, int level) =>
        bridges.Values.FirstOrDefault(bridge => bridge.TeamId == teamId && bridge.LevelId == level);

    private bool HasFinishedBridge(int teamId, int level) =>
        FindBridge(teamId, level) is { } bridge && bridge.CurBricks >= bridge.NeedBricks;

    private void PushRacer(Racer racer, Bridge? bridge = null)
    {
        var update = CreateUpdate();
        update.Players.Add(racer.Record);
        if (bridge is not null) update.Bridges.Add(bridge);
        Push("room.bridgerace.update_push", update);
    }

    private void PushRanks() => Push("room.bridgerace.rank_push", new SCBridgeRaceRankUpdate { Ranks = { RankTeams() } });

    /// <summary>
    /// The sort is stable, so with equal points the lower team id ranks higher. Finishing first
    /// doesn't guarantee the win: 30 bricks and second place give 300 + 300 = 600, but 15 bricks
    /// and first place only 150 + 400 = 550.
    /// </summary>
    private IEnumerable<BridgeRace.Types.Rank> RankTeams() =>
        teams.OrderByDescending(team => team.Points).Select(
            (team, index) => new BridgeRace.Types.Rank { Rank_ = index + 1, TeamId = team.Id, Point = team.Points });

    private void EndRace()
    {
        // The time limit, the countdown and the last team's finish can each call this; only the
        // first call settles the race.
        if (phase != Phase.Running) return;
        phase = Phase.Settle;
        result = new SCBridgeRaceEnd { Ranks = { RankTeams() } };
        result.WinnerTeamId = result.Ranks[0].TeamId;
        foreach (var player in HumanPlayers)
            result.Gifts.Add(player.Uid, new SCBridgeRaceEnd.Types.EndGift { List = { CreateGiftOffers(racers[player.Uid]) } });
        Push("room.bridgerace.end_push", result);
        // Both members of a team get its rank and points. OnLeft keeps racers in the dictionary,
        // so those who left are included.
        ShowResults(result.Ranks.SelectMany(rank => racers.Values.Where(racer => racer.Record.TeamId == rank.TeamId)
            .Select(racer => new GameResult(racer.Person.Uid, rank.Rank_, (int)rank.Point))).ToList());
    }

    /// <summary>
    /// Includes the player themselves. The uid must belong to a racer, or the lookup throws.
    /// </summary>
    protected override IEnumerable<Player> FindGiftRecipients(long playerUid) =>
        racers.Values.Where(other => other.Record.TeamId == racers[playerUid].Record.TeamId).Select(other => other.Person);

    /// <summary>Returns the gifts that a racer may buy for their teammate after the race.</summary>
    private IEnumerable<BridgeRace.Types.Gift> CreateGiftOffers(Racer racer)
    {
        var rules = Rules;
        // The order matters: GiftType 1 stands for pick-ups, 2 for trap hits and 3 for doors.
        var earned = new[]
        {
            racer.BricksCollected >= rules.BricksGiftCondition, racer.HitCount >= rules.MachineHitGiftCondition,
            racer.DoorsPassed >= rules.BuffGiftCondition
        };
        foreach (var row in Server.Tables.Get<TableBridgeRace_Gift>()!.Rows)
        {
            // ElementAtOrDefault treats other gift types as not earned. An offer is created only
            // for an earned gift, and a null offer is skipped.
            if (!earned.ElementAtOrDefault(row.GiftType - 1)
                || CreateThankYouOffer(racer.Person.Uid, row.GiftID, row.Discount) is not { } offer)
                continue;
            yield return new BridgeRace.Types.Gift
            {
                GiftId = offer.Id, OriginPrice = offer.OriginalPrice, DiscountPrice = offer.Price, Discount = offer.Discount,
                AvailableTimes = 1
            };
        }
    }
}
