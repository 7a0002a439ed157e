using DefProto;
using Tables;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;
using Result = DefProto.SCDuelStatePush.Types.Result;

namespace Server;

/// <summary>The duels themselves: both choose a skill in secret, the round is played, and so on until one has no balloon left.</summary>
public sealed partial class Duels
{
    private const int UsualSkill = 1;
    private const float HurriedSpeed = 4;

    /// <summary>How far the two stand apart.</summary>
    private const float Distance = 10;

    /// <summary>Who has challenged somebody may walk on until they say yes. Nobody is taken to the other end of the world for it.</summary>
    private const float MostWay = 100;

    /// <summary>So far around the middle everybody else leaves the two their room, and the camera its view.</summary>
    private const float Room = 9;

    /// <summary>How long a player's word may take beyond the time that they have.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(3);

    /// <summary>Who fights for the first time reads how it goes before the first choice.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan LongestReadying = TimeSpan.FromSeconds(8);

    /// <summary>The clients open a duel, and end it, with a scene of their own.</summary>
    private static readonly TimeSpan Opening = TimeSpan.FromSeconds(0.6);
    private static readonly TimeSpan Ending = TimeSpan.FromSeconds(4.2);

    /// <summary>Nobody can choose earlier than so long before a round has been seen.</summary>
    private static readonly TimeSpan Haste = TimeSpan.FromSeconds(1);
    private static readonly Refusal NoDuel = new("OBE-620", "there is no such duel");
    private static readonly Refusal NoSkill = new("OBE-621", "there is no such skill");
    private static readonly Refusal TooFewCoins = new("OBE-622", "所需能量不足!");

    /// <summary>The loser is struck first.</summary>
    private static readonly TimeSpan PunishDelay = TimeSpan.FromSeconds(2);

    private readonly List<Duel> duels = [];

    /// <summary>Who has lost a duel and is something else for a while.</summary>
    private readonly Dictionary<Player, (long Duel, int What, long Until)> punished = [];

    private IReadOnlyDictionary<int, TableDuelSkill> Skills =>
        field ??= Server.Tables.Get<TableDuelSkill>()!.Rows.ToDictionary(row => row.ID);

    /// <summary>Somebody has found a place to stand on, or none.</summary>
    [Route("room.duel.ready")]
    public Answer<SCDuelReady> Ready(Player player, Scene scene, CSDuelReady request)
    {
        if (Find(player, request.GameId) is not { HasBegun: false } duel) return NoDuel;
        var self = duel.Find(player)!;
        var place = request.Position ?? new DefProto.Vector3();
        self.IsReady = request.IsReady && float.IsFinite(place.X + place.Y + place.Z);
        self.Place = place;
        if (duel.Other(self) is { Player: Resident } other) (other.IsReady, other.Place) = (self.IsReady, Opposite(self, other));
        if (duel.Both.Any(one => one.IsReady == false || one.IsReady == true && IsFar(one.Place, duel))) CallOff(duel);
        else if (duel.Both.All(one => one.IsReady == true)) Begin(duel);
        return new SCDuelReady();
    }

    [Route("room.duel.action")]
    public Answer<SCDuelAction> Act(Player player, Scene scene, CSDuelAction request)
    {
        if (Find(player, request.GameId) is not { HasBegun: true } duel) return NoDuel;
        if (!Skills.TryGetValue(request.SkillId, out var skill)) return NoSkill;
        var self = duel.Find(player)!;
        if (skill.ConsumeCoin > self.Coins) return TooFewCoins;
        // What comes earlier was meant for the last round, and sent twice.
        if (duel.SeenAt - Server.Clock.Now < Haste) Choose(duel, self, skill.ID);
        return new SCDuelAction();
    }

    [Route("room.duel.surrender")]
    public Answer<SCDuelSurrender> Surrender(Player player, Scene scene, CSDuelSurrender request)
    {
        if (Find(player, request.GameId) is not { HasBegun: true } duel) return NoDuel;
        GiveUp(duel, player, hasLeft: false);
        return new SCDuelSurrender();
    }

    /// <summary>Whoever comes in sees who fights there, and how it stands.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        foreach (var duel in duels)
            if (duel.Scene == scene && duel.HasBegun)
                player.Push("room.duel.state_push", duel.Describe(DuelState.Dsinit, Config.DuelMaxCoin));
        foreach (var (loser, (duel, what, until)) in punished)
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

    /// <summary>The middle of the duel that somebody would walk into; none where they may go.</summary>
    internal Vector3? FindInWay(Scene scene, Vector3 from, Vector3 to)
    {
        foreach (var duel in duels)
        {
            if (duel.Scene != scene || !duel.HasBegun) continue;
            var distance = Vector3.Distance(to, duel.Middle);
            if (distance < Room && distance < Vector3.Distance(from, duel.Middle)) return duel.Middle;
        }
        return null;
    }

    /// <summary>Sends away who stands between the two.</summary>
    private void MakeRoom(Duel duel)
    {
        foreach (var resident in duel.Scene.Players.OfType<Resident>())
        {
            var way = (resident.Position - duel.Middle) with { Y = 0 };
            if (resident.IsOccupied || way.Length() >= Room) continue;
            way = way.Length() > 0.1f ? Vector3.Normalize(way) : Vector3.UnitZ;
            Server.Get<Residents>().WalkTo(resident, duel.Middle + way * Room, HurriedSpeed);
        }
    }

    private static bool IsFar(Vector3 place, Duel duel) => duel.Both.Any(one => Vector3.Distance(place, one.Player.Position) > MostWay);

    private static DefProto.Vector3 Opposite(Duellist self, Duellist other)
    {
        var (from, to) = (self.Player.Position, other.Player.Position);
        var way = new Vector3(to.X - from.X, 0, to.Z - from.Z);
        way = way.LengthSquared() > 0.0001f ? Vector3.Normalize(way) : Vector3.UnitZ;
        return new DefProto.Vector3 { X = self.Place.X + way.X * Distance, Y = self.Place.Y, Z = self.Place.Z + way.Z * Distance };
    }

    private Duel? Find(Player player, long id = 0) => duels.Find(duel => duel.Find(player) is not null && (id == 0 || duel.Id == id));

    /// <summary>Both have agreed, and now look for a place to stand on.</summary>
    private void Expect(Duel duel)
    {
        duels.Add(duel);
        Server.Clock.After(LongestReadying, () =>
        {
            if (!duel.HasBegun && duels.Contains(duel)) CallOff(duel);
        });
    }

    /// <summary>One of the two gives up before it has begun, and the other reads why.</summary>
    private void CallOff(Duel duel, Player by, string why)
    {
        duels.Remove(duel);
        Notices.ShowToast(duel.Other(duel.Find(by)!).Player, why);
    }

    /// <summary>There is no ground for it.</summary>
    private void CallOff(Duel duel)
    {
        duels.Remove(duel);
        foreach (var one in duel.Both) one.Player.Push("room.duel.state_push", duel.Describe(DuelState.DsnotReady, Config.DuelMaxCoin));
    }

    private void Begin(Duel duel)
    {
        var config = Config;
        duel.HasBegun = true;
        duel.End = Server.Clock.Milliseconds + config.DuelDuration * 1000L;
        foreach (var one in duel.Both)
        {
            (one.Balloons, one.Coins) = (config.DuelMaxHp, config.DuelInitCoin);
            Vector3 own = one.Place, other = duel.Other(one).Place;
            one.Player.Transform = new PlayerTransform { Position = own, Rotation = Angle.YawOf(other - own) };
            duel.Scene.Move(one.Player);
        }
        MakeRoom(duel);
        duel.Scene.Push("room.duel.state_push", duel.Describe(DuelState.Dsinit, config.DuelMaxCoin));
        Server.Clock.After(TimeSpan.FromSeconds(config.DuelDuration), () =>
        {
            if (duels.Contains(duel)) Finish(duel, FindLeader(duel), new Result { IsOverTime = true });
        });
        AskForSkills(duel, Opening);
    }

    /// <summary>Waits for both players' choice. Whoever lets the time run out does the usual.</summary>
    private void AskForSkills(Duel duel, TimeSpan delay)
    {
        var round = ++duel.Round;
        duel.SeenAt = Server.Clock.Now + delay;
        Server.Clock.After(delay + TimeSpan.FromSeconds(Config.DuelTurnDuration) + Grace + (round == 1 ? ReadingTime : TimeSpan.Zero), () =>
        {
            if (duel.Round != round || !duels.Contains(duel)) return;
            foreach (var one in duel.Both)
                if (one.Skill == 0) one.Skill = UsualSkill;
            PlayRound(duel);
        });
        foreach (var one in duel.Both)
        {
            if (one.Player is not Resident) continue;
            Server.Clock.After(delay + TimeSpan.FromSeconds(1.5 + Server.Random.NextDouble() * 3), () =>
            {
                if (duel.Round == round && duels.Contains(duel))
                    Choose(duel, one, DuelRules.Choose(one, duel.Other(one), Skills.Values, Config.DuelMaxHp, Server.Random));
            });
        }
    }

    private void Choose(Duel duel, Duellist one, int skill)
    {
        if (one.Skill != 0) return;
        one.Skill = skill;
        if (duel.Other(one).Skill != 0) PlayRound(duel);
    }

    private void PlayRound(Duel duel)
    {
        var (one, other) = (duel.First, duel.Second);
        DuelRules.Play(one, other, Skills, Config.DuelMaxHp, Config.DuelMaxCoin);
        var length = TimeSpan.FromSeconds(DuelRules.Length(Skills[one.Skill], Skills[other.Skill]));
        if (one.Balloons == 0 || other.Balloons == 0)
        {
            duel.SeenAt = Server.Clock.Now + length;
            Finish(duel, FindLeader(duel), new Result());
            return;
        }
        duel.Scene.Push("room.duel.state_push", duel.Describe(DuelState.Dsrunning, Config.DuelMaxCoin));
        one.Skill = other.Skill = 0;
        AskForSkills(duel, length);
    }

    /// <summary>Who has more balloons; none when both have as many.</summary>
    private static Duellist? FindLeader(Duel duel) => duel.First.Balloons.CompareTo(duel.Second.Balloons) switch
    {
        > 0 => duel.First,
        < 0 => duel.Second,
        _ => null,
    };

    private void GiveUp(Duel duel, Player loser, bool hasLeft)
    {
        if (duel.HasBegun) Finish(duel, duel.Other(duel.Find(loser)!), new Result { IsSurrendered = true }, hasLeft ? loser : null);
        else CallOff(duel, loser, "对方已离线");
    }

    private void Finish(Duel duel, Duellist? winner, Result result, Player? gone = null)
    {
        duels.Remove(duel);
        if (winner is not null)
        {
            result.WinPlayerId = winner.Player.Uid;
            result.PunishId = DuelRules.Pick(Server.Tables.Get<TableDuelPunishAvatar>()!.Rows, row => row.Weight, Server.Random)?.ID ?? 0;
            result.PunishDuration = Config.DuelPunishDuration * 1000L;
        }
        duel.Scene.Push("room.duel.state_push", duel.Describe(DuelState.Dsfinish, Config.DuelMaxCoin, result), except: gone);
        var left = duel.SeenAt > Server.Clock.Now ? duel.SeenAt - Server.Clock.Now : TimeSpan.Zero;
        foreach (var resident in duel.Both.Select(one => one.Player).OfType<Resident>())
            resident.Occupation = new TimedOccupation(Server.Clock, left + Ending, "喘口气");
        if (winner is not null && duel.Other(winner).Player is var loser && loser != gone) Punish(duel, loser, result, left + PunishDelay);
    }

    private void Punish(Duel duel, Player loser, Result result, TimeSpan delay)
    {
        var time = delay + TimeSpan.FromMilliseconds(result.PunishDuration);
        punished[loser] = (duel.Id, result.PunishId, Server.Clock.Milliseconds + (long)time.TotalMilliseconds);
        Server.Clock.After(time, () =>
        {
            if (punished.TryGetValue(loser, out var last) && last.Duel == duel.Id) punished.Remove(loser);
        });
    }
}
