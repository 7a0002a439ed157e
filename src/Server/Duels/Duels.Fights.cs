using DefProto;
using Tables;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;
using Result = DefProto.SCDuelStatePush.Types.Result;

namespace Server;

/// <summary>Runs duels, in which two players choose a skill in each round until one of them has no balloons left.</summary>
public sealed partial class Duels
{
    private const int DefaultSkill = 1;
    private const float HurriedSpeed = 4;

    /// <summary>Usual distance between the two players of a duel, in units.</summary>
    private const float DuellistDistance = 10;

    /// <summary>Maximum distance between the two players, in units. The flags around the duel are as large as this distance.</summary>
    private const float MaxDuellistDistance = DuellistDistance * 2;

    /// <summary>Largest distance that players may be moved to the place of their duel, in units.</summary>
    private const float MaxMoveDistance = 100;

    /// <summary>Radius around a duel that residents keep free, in units, so that they don't block the players' view.</summary>
    private const float ClearRadius = 9;

    /// <summary>Extra time for a player's choice to arrive after the time limit, because of network delays.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(3);

    /// <summary>Extra time for the first choice, because new players read the instructions first.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan MaxPreparationTime = TimeSpan.FromSeconds(8);

    /// <summary>How long clients show the start of a duel before players can choose a skill.</summary>
    private static readonly TimeSpan OpeningTime = TimeSpan.FromSeconds(0.6);
    private static readonly TimeSpan EndingTime = TimeSpan.FromSeconds(4.2);

    /// <summary>Players can choose their next skill this long before the round's animation ends.</summary>
    private static readonly TimeSpan EarlyChoiceTime = TimeSpan.FromSeconds(1);
    private static readonly Refusal NoDuel = new("OBE-620", "there is no such duel");
    private static readonly Refusal NoSkill = new("OBE-621", "there is no such skill");
    private static readonly Refusal TooFewCoins = new("OBE-622", "所需能量不足!");

    /// <summary>Delay before the loser's appearance changes. Clients first show how the winner hits the loser.</summary>
    private static readonly TimeSpan PunishDelay = TimeSpan.FromSeconds(2);

    private readonly List<Duel> duels = [];

    /// <summary>Losers whose appearance is changed for a while as a punishment.</summary>
    private readonly Dictionary<Player, (long Duel, int What, long Until)> transformedLosers = [];

    private IReadOnlyDictionary<int, TableDuelSkill> Skills =>
        field ??= Server.Tables.Get<TableDuelSkill>()!.Rows.ToDictionary(row => row.ID);

    /// <summary>
    /// Handles a client's report on whether it has found a place for the duel. The duel begins when both clients have found one.
    /// </summary>
    [Route("room.duel.ready")]
    public Answer<SCDuelReady> HandlePlaceReport(Player player, Scene scene, CSDuelReady request)
    {
        if (FindDuel(player, request.GameId) is not { HasBegun: false } duel) return NoDuel;
        var self = duel.FindDuellist(player)!;
        var place = request.Position ?? new DefProto.Vector3();
        self.IsReady = request.IsReady && float.IsFinite(place.X + place.Y + place.Z);
        self.Place = scene.KeepNearGround(place);
        if (duel.GetOpponent(self) is { Player: Resident } other)
            (other.IsReady, other.Place) = (self.IsReady, GetPlaceForOpponent(self, other));
        var isEachReady = duel.Duellists.All(one => one.IsReady == true);
        if (duel.Duellists.Any(one => one.IsReady == false || one.IsReady == true && IsTooFarFromDuellists(one.Place, duel))
            || isEachReady && Vector3.Distance(duel.First.Place, duel.Second.Place) > MaxDuellistDistance)
            CallOffForLackOfPlace(duel);
        else if (isEachReady) BeginDuel(duel);
        return new SCDuelReady();
    }

    [Route("room.duel.action")]
    public Answer<SCDuelAction> ChooseSkill(Player player, Scene scene, CSDuelAction request)
    {
        if (FindDuel(player, request.GameId) is not { HasBegun: true } duel) return NoDuel;
        if (!Skills.TryGetValue(request.SkillId, out var skill)) return NoSkill;
        var self = duel.FindDuellist(player)!;
        if (skill.ConsumeCoin > self.Coins) return TooFewCoins;
        // Ignore a choice that arrives during the previous round's animation, because it's a duplicate.
        if (duel.RoundShownAt - Server.Clock.Now < EarlyChoiceTime) SetChosenSkill(duel, self, skill.ID);
        return new SCDuelAction();
    }

    [Route("room.duel.surrender")]
    public Answer<SCDuelSurrender> Surrender(Player player, Scene scene, CSDuelSurrender request)
    {
        if (FindDuel(player, request.GameId) is not { HasBegun: true } duel) return NoDuel;
        GiveUp(duel, player, hasLeft: false);
        return new SCDuelSurrender();
    }

    /// <summary>Shows current duels and punished losers to a player who enters the scene.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        foreach (var duel in duels)
            if (duel.Scene == scene && duel.HasBegun)
                player.Push("room.duel.state_push", duel.CreatePush(DuelState.Dsinit, Config.DuelMaxCoin));
        foreach (var (loser, (duel, what, until)) in transformedLosers)
        {
            if (loser.Scene != scene) continue;
            player.Push("room.duel.state_push", new SCDuelStatePush
            {
                GameId = duel,
                State = DuelState.Dsfinish,
                Players = { [loser.Uid] = new() },
                Result = new Result { PunishId = what, PunishDuration = until - Server.Clock.Milliseconds },
            });
        }
    }

    /// <summary>Returns the centre of a duel that someone would walk into, or null if the way is free.</summary>
    internal Vector3? FindDuelInWay(Scene scene, Vector3 start, Vector3 destination)
    {
        foreach (var duel in duels)
        {
            if (duel.Scene != scene || !duel.HasBegun) continue;
            var distance = Vector3.Distance(destination, duel.Middle);
            if (distance < ClearRadius && distance < Vector3.Distance(start, duel.Middle)) return duel.Middle;
        }
        return null;
    }

    /// <summary>Sends away residents who stand too close to a duel.</summary>
    private void SendResidentsAway(Duel duel)
    {
        foreach (var resident in duel.Scene.Players.OfType<Resident>())
        {
            var direction = (resident.Position - duel.Middle) with { Y = 0 };
            if (resident.IsOccupied || direction.Length() >= ClearRadius) continue;
            direction = direction.Length() > 0.1f ? Vector3.Normalize(direction) : Vector3.UnitZ;
            Server.Get<Residents>().WalkTo(resident, duel.Middle + direction * ClearRadius, HurriedSpeed);
        }
    }

    private static bool IsTooFarFromDuellists(Vector3 place, Duel duel) =>
        duel.Duellists.Any(one => Vector3.Distance(place, one.Player.Position) > MaxMoveDistance);

    private static DefProto.Vector3 GetPlaceForOpponent(Duellist self, Duellist opponent)
    {
        var (from, to) = (self.Player.Position, opponent.Player.Position);
        var direction = new Vector3(to.X - from.X, 0, to.Z - from.Z);
        direction = direction.LengthSquared() > 0.0001f ? Vector3.Normalize(direction) : Vector3.UnitZ;
        return new DefProto.Vector3 { X = self.Place.X + direction.X * DuellistDistance, Y = self.Place.Y,
            Z = self.Place.Z + direction.Z * DuellistDistance };
    }

    private Duel? FindDuel(Player player, long id = 0) =>
        duels.Find(duel => duel.FindDuellist(player) is not null && (id == 0 || duel.Id == id));

    /// <summary>Waits until both players have found a place for the duel, and calls it off if this takes too long.</summary>
    private void PrepareDuel(Duel duel)
    {
        duels.Add(duel);
        Server.Clock.RunAfter(MaxPreparationTime, () =>
        {
            if (!duel.HasBegun && duels.Contains(duel)) CallOffForLackOfPlace(duel);
        });
    }

    /// <summary>Calls off a duel that hasn't begun, and tells the leaver's opponent why.</summary>
    private void CallOffAfterPlayerLeft(Duel duel, Player leaver, string reason)
    {
        duels.Remove(duel);
        Notices.ShowToast(duel.GetOpponent(duel.FindDuellist(leaver)!).Player, reason);
    }

    /// <summary>Calls off a duel because no suitable place for it was found.</summary>
    private void CallOffForLackOfPlace(Duel duel)
    {
        duels.Remove(duel);
        foreach (var one in duel.Duellists)
            one.Player.Push("room.duel.state_push", duel.CreatePush(DuelState.DsnotReady, Config.DuelMaxCoin));
    }

    private void BeginDuel(Duel duel)
    {
        var config = Config;
        duel.HasBegun = true;
        duel.EndTime = Server.Clock.Milliseconds + config.DuelDuration * 1000L;
        foreach (var one in duel.Duellists)
        {
            (one.Balloons, one.Coins) = (config.DuelMaxHp, config.DuelInitCoin);
            Vector3 own = one.Place, other = duel.GetOpponent(one).Place;
            one.Player.Transform = new PlayerTransform { Position = own, Rotation = Angle.GetYaw(other - own) };
            duel.Scene.MarkMoved(one.Player);
        }
        SendResidentsAway(duel);
        duel.Scene.Push("room.duel.state_push", duel.CreatePush(DuelState.Dsinit, config.DuelMaxCoin));
        Server.Clock.RunAfter(TimeSpan.FromSeconds(config.DuelDuration), () =>
        {
            if (duels.Contains(duel)) FinishDuel(duel, FindLeader(duel), new Result { IsOverTime = true });
        });
        AskForSkills(duel, OpeningTime);
    }

    /// <summary>Waits for both players to choose a skill. Players who run out of time use the default skill.</summary>
    private void AskForSkills(Duel duel, TimeSpan delay)
    {
        var round = ++duel.Round;
        duel.RoundShownAt = Server.Clock.Now + delay;
        Server.Clock.RunAfter(
            delay + TimeSpan.FromSeconds(Config.DuelTurnDuration) + Grace + (round == 1 ? ReadingTime : TimeSpan.Zero), () =>
        {
            if (duel.Round != round || !duels.Contains(duel)) return;
            foreach (var one in duel.Duellists)
                if (one.Skill == 0) one.Skill = DefaultSkill;
            PlayRound(duel);
        });
        foreach (var one in duel.Duellists)
        {
            if (one.Player is not Resident) continue;
            Server.Clock.RunAfter(delay + TimeSpan.FromSeconds(1.5 + Server.Random.NextDouble() * 3), () =>
            {
                if (duel.Round == round && duels.Contains(duel))
                    SetChosenSkill(
                        duel, one, DuelRules.ChooseSkill(one, duel.GetOpponent(one), Skills.Values, Config.DuelMaxHp, Server.Random));
            });
        }
    }

    private void SetChosenSkill(Duel duel, Duellist duellist, int skillId)
    {
        if (duellist.Skill != 0) return;
        duellist.Skill = skillId;
        if (duel.GetOpponent(duellist).Skill != 0) PlayRound(duel);
    }

    private void PlayRound(Duel duel)
    {
        var (one, other) = (duel.First, duel.Second);
        DuelRules.PlayRound(one, other, Skills, Config.DuelMaxHp, Config.DuelMaxCoin);
        var length = TimeSpan.FromSeconds(DuelRules.GetRoundLength(Skills[one.Skill], Skills[other.Skill]));
        if (one.Balloons == 0 || other.Balloons == 0)
        {
            duel.RoundShownAt = Server.Clock.Now + length;
            FinishDuel(duel, FindLeader(duel), new Result());
            return;
        }
        duel.Scene.Push("room.duel.state_push", duel.CreatePush(DuelState.Dsrunning, Config.DuelMaxCoin));
        one.Skill = other.Skill = 0;
        AskForSkills(duel, length);
    }

    /// <summary>Returns the player with more balloons, or null if both have the same number.</summary>
    private static Duellist? FindLeader(Duel duel) => duel.First.Balloons.CompareTo(duel.Second.Balloons) switch
    {
        > 0 => duel.First,
        < 0 => duel.Second,
        _ => null,
    };

    private void GiveUp(Duel duel, Player loser, bool hasLeft)
    {
        if (duel.HasBegun)
            FinishDuel(duel, duel.GetOpponent(duel.FindDuellist(loser)!), new Result { IsSurrendered = true }, hasLeft ? loser : null);
        else CallOffAfterPlayerLeft(duel, loser, "对方已离线");
    }

    private void FinishDuel(Duel duel, Duellist? winner, Result result, Player? leaver = null)
    {
        duels.Remove(duel);
        if (winner is not null)
        {
            result.WinPlayerId = winner.Player.Uid;
            result.PunishId = DuelRules.PickRandomByWeight(
                Server.Tables.Get<TableDuelPunishAvatar>()!.Rows, row => row.Weight, Server.Random)?.ID
                ?? 0;
            result.PunishDuration = Config.DuelPunishDuration * 1000L;
        }
        duel.Scene.Push("room.duel.state_push", duel.CreatePush(DuelState.Dsfinish, Config.DuelMaxCoin, result), except: leaver);
        var left = duel.RoundShownAt > Server.Clock.Now ? duel.RoundShownAt - Server.Clock.Now : TimeSpan.Zero;
        foreach (var resident in duel.Duellists.Select(one => one.Player).OfType<Resident>())
            resident.Occupation = new TimedOccupation(Server.Clock, left + EndingTime, "喘口气");
        if (winner is not null && duel.GetOpponent(winner).Player is var loser && loser != leaver)
            ChangeLosersAppearance(duel, loser, result, left + PunishDelay);
    }

    private void ChangeLosersAppearance(Duel duel, Player loser, Result result, TimeSpan delay)
    {
        var time = delay + TimeSpan.FromMilliseconds(result.PunishDuration);
        transformedLosers[loser] = (duel.Id, result.PunishId, Server.Clock.Milliseconds + (long)time.TotalMilliseconds);
        Server.Clock.RunAfter(time, () =>
        {
            if (transformedLosers.TryGetValue(loser, out var last) && last.Duel == duel.Id) transformedLosers.Remove(loser);
        });
    }
}
