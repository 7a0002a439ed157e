using DefProto;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The ranked mode for pairs: a game is drawn, two pairs play it at the same time, and points lead up the grades.</summary>
public sealed partial class Ranked(ParkServer server) : MiniGame(server, GameType.Qualifying, seats: 2)
{
    /// <summary>For the strip of games that spins, and a look at the partner.</summary>
    private static readonly TimeSpan EntryDelay = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan RivalPause = TimeSpan.FromSeconds(4);

    private static readonly TimeSpan LastLook = TimeSpan.FromSeconds(3);

    /// <summary>So long the others have to pass a pair whose round is over: longer than any clock of theirs runs.</summary>
    private static readonly TimeSpan LongestChase = TimeSpan.FromSeconds(90);

    /// <summary>Residents get better all the time, and are never out of it: they would pass everybody in the end.</summary>
    private static readonly TimeSpan ResidentsChase = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan ReminderTime = TimeSpan.FromSeconds(5);

    private readonly Dictionary<Lobby, RankedMatch> matches = [];

    /// <summary>Lobbies of residents have no number; -1 would mean that nobody has won.</summary>
    private long lastRival = -2;

    internal override bool IsAgainstOthers => true;

    internal override bool NeedsPartner => true;

    private Seasons Seasons => Server.Get<Seasons>();

    public override void Describe(Lobby lobby, HouseGame game)
    {
        var param = game.QualifyingParam = new HouseGame.Types.QualifyingParam();
        if (PairOf(lobby) is { } pair)
        {
            (param.Score, param.WinCount, param.LoseCount) = (pair.Score, pair.Wins, pair.Losses);
            (param.Rank, param.Dan) = (Seasons.Current?.RankOf(pair) ?? 0, Seasons.DanOf(pair.Score));
        }
        if (!matches.TryGetValue(lobby, out var match) || match.Of(lobby) is not { } side) return;
        param.QualifyingGameType = (GameType)match.Game.ID;
        param.QualifyingEnterTimestamp = match.EntryTime;
        param.QualifyingWinScore = match.Game.WinScore;
        param.EnemyDan = Seasons.DanOf(match.Against(side).Pair.Score);
    }

    public override void Describe(Player player, SCLogin login) => login.Feature.QualifyingReward = (int)RewardKind.Tickets;

    /// <summary>Two strangers win nothing together: they meet as rivals.</summary>
    internal override bool Suits(Lobby lobby, Player player) => lobby.Members.All(member => WinTogether(player, member));

    /// <summary>Strangers who have invited each other hear it before they play for nothing.</summary>
    internal override void OnCame(Lobby lobby, Player player)
    {
        var pair = lobby.Seats.Values.Select(seat => seat.Player).Where(other => other is not Resident).ToList();
        if (pair is not [var one, var other] || !pair.Contains(player) || WinTogether(one, other)) return;
        Notices.ShowToast(one, $"点{other.Name}的头像加好友，胜点才算数");
        Notices.ShowToast(other, $"点{one.Name}的头像加好友，胜点才算数");
    }

    internal override MiniGame For(Lobby lobby) =>
        matches.TryGetValue(lobby, out var match) ? Server.Get<Lobbies>().Find((GameType)match.Game.ID)! : this;

    internal override GameRoom OpenRoom() => throw new InvalidOperationException("Nothing was drawn to play.");

    internal override Refusal? Refuse(Lobby lobby) => Seasons.Current is null ? Over : null;

    /// <summary>
    /// The player's other half, whoever has played with them most (points and tickets belong to the pair), a friend, or somebody who always
    /// comes when this player has nobody. Who plays with somebody else, or is at home with them, has no time.
    /// </summary>
    internal override Resident Invite(Lobby lobby)
    {
        var player = lobby.Seats.Values.Select(seat => seat.Player).First();
        var residents = Server.Get<Residents>();
        if (Server.Get<Couples>().FindPartner(player.Uid) is { } couple
            && residents.Find(couple.Uid) is { } partner
            && residents.Call(partner, lobby.Members) is { } coming)
            return coming;
        var people = residents.All.Take(ResidentProfile.All.Length).ToList();
        var usual = (int)(player.Uid % people.Count);
        return people[usual..].Concat(people[..usual]).Where(person => residents.WouldCome(person, lobby.Members))
            .OrderByDescending(person => person.PromisedPlayer == player)
            .ThenByDescending(person => Seasons.CountMatches(player.Uid, person.Uid))
            .ThenByDescending(person => Server.Get<Friends>().AreFriends(player.Uid, person.Uid)).FirstOrDefault() is { } mate
            ? residents.Call(mate, lobby.Members)!
            : base.Invite(lobby);
    }

    /// <summary>Another pair that searches, or one of the residents.</summary>
    internal override void Match(Lobby lobby)
    {
        lobby.FillSeats();
        if (PairOf(lobby) is not { } pair || DrawGame() is not { } game) return;
        var own = new RankedSide(lobby.Uid, pair, lobby);
        var rival = Server.Get<Lobbies>().FindSearching(this, except: lobby) is { } other && PairOf(other) is { } others
            ? new RankedSide(other.Uid, others, other)
            : new RankedSide(lastRival--, FindRivals(pair), null);
        var match = new RankedMatch(game, (Server.Clock.Now + EntryDelay).ToUnixTimeMilliseconds(), [own, rival]);
        foreach (var side in match.Sides)
        {
            if (side.House is not { } playing) continue;
            matches[playing] = match;
            playing.Start();
        }
        if (rival.House is null)
            Server.Clock.After(EntryDelay + RivalPause, () => LetRivalsPlay(match, rival, 90 + 80 * Server.Random.NextSingle()));
    }

    internal override void OnProgress(Lobby lobby, float share)
    {
        if (matches.TryGetValue(lobby, out var match) && !match.IsDecided) Advance(match, match.Of(lobby)!, share);
    }

    /// <summary>Who can't go on, but has come further than the others, waits until these have passed them or can't go on either.</summary>
    internal override bool TryWait(Lobby lobby)
    {
        if (!matches.TryGetValue(lobby, out var match) || match.Of(lobby) is not { } side) return false;
        var others = match.Against(side);
        // Who has just won reads of no defeat.
        if (match.IsDecided || !side.IsAhead(others)) return match.Winner == side;
        if (!side.IsWaiting) Remind(match, side, until: Server.Clock.Now + (others.House is null ? ResidentsChase : LongestChase));
        return side.IsWaiting = true;
    }

    /// <summary>Both read why nobody moves, and what there is still to win.</summary>
    private void Remind(RankedMatch match, RankedSide waiting, DateTimeOffset until)
    {
        if (match.IsDecided) return;
        if (Server.Clock.Now >= until)
        {
            Decide(match, waiting, "对手没有追上");
            return;
        }
        foreach (var member in waiting.House?.Members ?? []) Notices.ShowToast(member, "你们领先！等等看对手能不能追上……");
        foreach (var member in match.Against(waiting).House?.Members ?? []) Notices.ShowToast(member, "对手已经结束，超过他们就赢！");
        Server.Clock.After(ReminderTime, () => Remind(match, waiting, until));
    }

    private void Advance(RankedMatch match, RankedSide side, float progress)
    {
        side.Advance(progress, Server.Clock.Now);
        if (match.Against(side).IsWaiting && side.IsAhead(match.Against(side))) Decide(match, side, "超过对手了");
        else Tell(match, new SCRoomQualifyingGamePush { Phase = Qualifying.Types.Phase.Running });
    }

    public override void OnDecided(Lobby lobby, bool isWon)
    {
        if (!matches.TryGetValue(lobby, out var match) || match.Of(lobby) is not { } side) return;
        if (isWon) Decide(match, side);
        else Decide(match, match.Against(side), "对手失败了");
    }

    /// <summary>Who leaves before the end has lost.</summary>
    internal override void OnClosed(Lobby lobby)
    {
        if (matches.TryGetValue(lobby, out var match) && match.Of(lobby) is { } side) Decide(match, match.Against(side), "对手认输了");
        matches.Remove(lobby);
        // A match is no progress that would keep the player from a friend's lobby.
        lobby.Level = 1;
    }

    internal RankedPair? PairOf(Lobby lobby) =>
        lobby.Seats.Values.Select(seat => seat.Player).ToList() is [var one, var other] ? Seasons.PairOf(one, other) : null;

    private bool WinTogether(Player one, Player other) =>
        Server.Get<Friends>().AreFriends(one.Uid, other.Uid) || Server.Get<Couples>().FindPartner(one.Uid)?.Uid == other.Uid;

    private TableQualifying_Game? DrawGame()
    {
        var games = Server.Tables.Get<TableQualifying_Game>()?.Rows.FindAll(row => Server.Get<Lobbies>().Find((GameType)row.ID) is not null)
            ?? [];
        var drawn = Server.Random.Next(Math.Max(games.Sum(row => row.Weight), 1));
        return games.Find(row => (drawn -= row.Weight) < 0);
    }

    /// <summary>
    /// Residents of about the same strength who are not in this game themselves nor, as far as there are enough, in another one.
    /// </summary>
    private RankedPair FindRivals(RankedPair pair)
    {
        var residents = Server.Get<Residents>();
        return Seasons.Current!.Pairs
            .Where(other => other.Uids.All(ResidentFriends.IsResident) && !other.Names.Intersect(pair.Names).Any())
            .OrderBy(other => other.Uids.Count(uid => !residents.IsAvailable(residents.Find(uid)!)))
            .ThenBy(other => Math.Abs(other.Score - pair.Score))
            .Take(3).OrderBy(_ => Server.Random.Next()).First();
    }

    private void LetRivalsPlay(RankedMatch match, RankedSide rivals, float seconds)
    {
        if (match.IsDecided) return;
        Advance(match, rivals, Math.Min(rivals.Progress + (float)RivalPause.TotalSeconds / seconds * 2 * Server.Random.NextSingle(), 1));
        if (rivals.Progress >= 1) Decide(match, rivals);
        Server.Clock.After(RivalPause, () => LetRivalsPlay(match, rivals, seconds));
    }

    /// <summary>Tells both lobbies how the match stands, in whole percents.</summary>
    private void Tell(RankedMatch match, SCRoomQualifyingGamePush push)
    {
        foreach (var side in match.Sides)
            if (!push.Houses.ContainsKey(side.Uid))
                push.Houses[side.Uid] = new Qualifying.Types.House { Uid = side.Uid, Progress = side.Share };
        foreach (var member in match.Sides.SelectMany(side => side.House?.Members ?? [])) member.Push("room.qualifying.game_push", push);
    }

    private enum RewardKind
    {
        None,
        Coins,
        Tickets,
    }
}
