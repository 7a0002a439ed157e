using DefProto;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>
/// The ranked mode for pairs. Two pairs play the same randomly chosen game at the same time, and win points that lead to higher grades.
/// </summary>
public sealed partial class Ranked(ParkServer server) : MiniGame(server, GameType.Qualifying, seats: 2)
{
    /// <summary>Time between finding opponents and starting the match. Clients use it to show which game was chosen.</summary>
    private static readonly TimeSpan EntryDelay = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan ResidentStepTime = TimeSpan.FromSeconds(4);

    private static readonly TimeSpan EndDelay = TimeSpan.FromSeconds(3);

    /// <summary>After the leading pair has finished, its opponents have this much time to overtake it.</summary>
    private static readonly TimeSpan MaxWaitForPlayers = TimeSpan.FromSeconds(90);

    /// <summary>
    /// After the leading pair has finished, residents have this much time to overtake it. With more time, they would always succeed.
    /// </summary>
    private static readonly TimeSpan MaxWaitForResidents = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan ReminderTime = TimeSpan.FromSeconds(5);

    private readonly Dictionary<Lobby, RankedMatch> matches = [];

    /// <summary>
    /// Uid for the next pair of residents in a match. It counts down from -2, because -1 tells clients that there is no winner.
    /// </summary>
    private long nextResidentPairUid = -2;

    internal override bool AlwaysNeedsOpponents => true;

    internal override bool IsPlayedInPairs => true;

    private Seasons Seasons => Server.Get<Seasons>();

    public override void AddDetails(Lobby lobby, HouseGame game)
    {
        var param = game.QualifyingParam = new HouseGame.Types.QualifyingParam();
        if (GetOrAddPair(lobby) is { } pair)
        {
            (param.Score, param.WinCount, param.LoseCount) = (pair.Score, pair.Wins, pair.Losses);
            (param.Rank, param.Dan) = (GetRank(Seasons.Current, pair), Seasons.GetGrade(pair.Score));
        }
        if (!matches.TryGetValue(lobby, out var match) || match.FindSide(lobby) is not { } side) return;
        param.QualifyingGameType = (GameType)match.Game.ID;
        param.QualifyingEnterTimestamp = match.EntryTime;
        param.QualifyingWinScore = match.Game.WinScore;
        param.EnemyDan = Seasons.GetGrade(match.GetOpponents(side).Pair.Score);
    }

    public override void AddDetails(Player player, SCLogin login) => login.Feature.QualifyingReward = (int)RewardKind.Tickets;

    /// <summary>Accepts only friends and partners of the seated players, because other pairs can't win points.</summary>
    internal override bool AcceptsNewcomer(Lobby lobby, Player player) =>
        lobby.HumanPlayers.All(member => CanWinPointsTogether(player, member));

    /// <summary>Tells two players who are neither friends nor a couple that they can't win points together.</summary>
    internal override void OnPlayerJoined(Lobby lobby, Player player)
    {
        var pair = lobby.Seats.Values.Select(seat => seat.Player).Where(other => other is not Resident).ToList();
        if (pair is not [var one, var other] || !pair.Contains(player) || CanWinPointsTogether(one, other)) return;
        Notices.ShowToast(one, $"点{other.Name}的头像加好友，胜点才算数");
        Notices.ShowToast(other, $"点{one.Name}的头像加好友，胜点才算数");
    }

    internal override MiniGame GetGameToPlay(Lobby lobby) =>
        matches.TryGetValue(lobby, out var match) ? Server.Get<Lobbies>().Find((GameType)match.Game.ID)! : this;

    internal override GameRoom OpenRoom() => throw new InvalidOperationException("Nothing was drawn to play.");

    internal override Refusal? CheckCanStart(Lobby lobby) => Seasons.Current is null ? SeasonIsOver : null;

    /// <summary>Invites a resident as the player's teammate, preferably one whom the player knows.</summary>
    internal override Resident InviteResident(Lobby lobby)
    {
        var player = lobby.Seats.Values.Select(seat => seat.Player).First();
        var residents = Server.Get<Residents>();
        if (Server.Get<Couples>().FindPartner(player.Uid) is { } couple
            && residents.Find(couple.Uid) is { } partner
            && residents.TryCallResident(partner, lobby.Members) is { } coming)
            return coming;
        var people = residents.All.Take(ResidentProfile.All.Length).ToList();
        var usual = (int)(player.Uid % people.Count);
        return people[usual..].Concat(people[..usual]).Where(person => residents.WouldJoinUnasked(person, lobby.Members))
            .OrderByDescending(person => person.PromisedPlayer == player)
            .ThenByDescending(person => Seasons.CountMatches(player.Uid, person.Uid))
            .ThenByDescending(person => Server.Get<Friends>().AreFriends(player.Uid, person.Uid)).FirstOrDefault() is { } mate
            ? residents.TryCallResident(mate, lobby.Members)!
            : base.InviteResident(lobby);
    }

    /// <summary>Starts a match against another pair that is searching, or against two residents.</summary>
    internal override void StartMatch(Lobby lobby)
    {
        lobby.FillSeatsWithResidents();
        if (GetOrAddPair(lobby) is not { } pair || PickRandomGame() is not { } game) return;
        var own = new RankedSide(lobby.Uid, pair, lobby);
        var rival = Server.Get<Lobbies>().FindSearchingLobby(this, except: lobby) is { } other && GetOrAddPair(other) is { } others
            ? new RankedSide(other.Uid, others, other)
            : new RankedSide(nextResidentPairUid--, FindResidentOpponents(pair), null);
        var match = new RankedMatch(game, (Server.Clock.Now + EntryDelay).ToUnixTimeMilliseconds(), [own, rival]);
        foreach (var side in match.Sides)
        {
            if (side.Lobby is not { } playing) continue;
            matches[playing] = match;
            playing.StartGame();
            if (match.GetOpponents(side) is not { Lobby: not null } opponents) continue;
            // Name the opponents. Otherwise, players couldn't find out who keeps spoiling their matches.
            foreach (var member in playing.Members) Notices.ShowToast(member, $"这局的对手是{string.Join('和', opponents.Pair.Names)}");
        }
        if (rival.Lobby is null)
            Server.Clock.RunAfter(
                EntryDelay + ResidentStepTime, () => SimulateResidentPair(match, rival, 90 + 80 * Server.Random.NextSingle()));
    }

    internal override void OnProgress(Lobby lobby, float progress)
    {
        if (matches.TryGetValue(lobby, out var match) && !match.IsDecided) UpdateProgress(match, match.FindSide(lobby)!, progress);
    }

    /// <summary>If the leading pair fails first, it still wins unless the opponents overtake it in time.</summary>
    internal override bool TryPostponeDefeat(Lobby lobby)
    {
        if (!matches.TryGetValue(lobby, out var match) || match.FindSide(lobby) is not { } side) return false;
        var others = match.GetOpponents(side);
        // Return true for a pair that has won, so that its round doesn't end as a defeat.
        if (match.IsDecided || !side.IsAheadOf(others)) return match.Winner == side;
        if (!side.IsWaiting)
            RemindWhileWaiting(match, side, until: Server.Clock.Now + (others.Lobby is null ? MaxWaitForResidents : MaxWaitForPlayers));
        return side.IsWaiting = true;
    }

    /// <summary>
    /// Reminds both pairs every few seconds that the leading one can still be overtaken. When the time is up, the leading pair wins.
    /// </summary>
    private void RemindWhileWaiting(RankedMatch match, RankedSide waitingSide, DateTimeOffset until)
    {
        if (match.IsDecided) return;
        if (Server.Clock.Now >= until)
        {
            DecideMatch(match, waitingSide, "对手没有追上");
            return;
        }
        foreach (var member in waitingSide.Lobby?.Members ?? []) Notices.ShowToast(member, "你们领先！等等看对手能不能追上……");
        foreach (var member in match.GetOpponents(waitingSide).Lobby?.Members ?? []) Notices.ShowToast(member, "对手已经结束，超过他们就赢！");
        Server.Clock.RunAfter(ReminderTime, () => RemindWhileWaiting(match, waitingSide, until));
    }

    private void UpdateProgress(RankedMatch match, RankedSide side, float progress)
    {
        side.SetProgress(progress, Server.Clock.Now);
        if (match.GetOpponents(side).IsWaiting && side.IsAheadOf(match.GetOpponents(side))) DecideMatch(match, side, "超过对手了");
        else PushUpdate(match, new SCRoomQualifyingGamePush { Phase = Qualifying.Types.Phase.Running });
    }

    public override void OnDecided(Lobby lobby, bool isWon)
    {
        if (!matches.TryGetValue(lobby, out var match) || match.FindSide(lobby) is not { } side) return;
        if (isWon) DecideMatch(match, side);
        else DecideMatch(match, match.GetOpponents(side), "对手失败了");
    }

    /// <summary>If a pair leaves before the end of a match, the opponents win.</summary>
    internal override void OnClosed(Lobby lobby)
    {
        if (matches.TryGetValue(lobby, out var match) && match.FindSide(lobby) is { } side)
            DecideMatch(match, match.GetOpponents(side), "对手认输了");
        matches.Remove(lobby);
        // Winning a round raises the lobby's level, but the next match must start at level 1.
        lobby.Level = 1;
    }

    internal RankedPair? GetOrAddPair(Lobby lobby) =>
        lobby.Seats.Values.Select(seat => seat.Player).ToList() is [var one, var other] ? Seasons.GetOrAddPair(one, other) : null;

    private bool CanWinPointsTogether(Player player, Player teammate) =>
        Server.Get<Friends>().AreFriends(player.Uid, teammate.Uid) || Server.Get<Couples>().FindPartner(player.Uid)?.Uid == teammate.Uid;

    private TableQualifying_Game? PickRandomGame()
    {
        var games = Server.Tables.Get<TableQualifying_Game>()?.Rows.FindAll(row => Server.Get<Lobbies>().Find((GameType)row.ID) is not null)
            ?? [];
        var drawn = Server.Random.Next(Math.Max(games.Sum(row => row.Weight), 1));
        return games.Find(row => (drawn -= row.Weight) < 0);
    }

    /// <summary>Finds two residents with a similar score as opponents for a pair.</summary>
    private RankedPair FindResidentOpponents(RankedPair pair)
    {
        var residents = Server.Get<Residents>();
        return Seasons.Current!.Pairs
            .Where(other => other.Uids.All(ResidentFriends.IsResident) && !other.Names.Intersect(pair.Names).Any())
            .OrderBy(other => other.Uids.Count(uid => !residents.IsAvailable(residents.Find(uid)!)))
            .ThenBy(other => Math.Abs(other.Score - pair.Score))
            .Take(3).OrderBy(_ => Server.Random.Next()).First();
    }

    private void SimulateResidentPair(RankedMatch match, RankedSide residents, float expectedSeconds)
    {
        if (match.IsDecided) return;
        UpdateProgress(match, residents,
            Math.Min(residents.Progress + (float)ResidentStepTime.TotalSeconds / expectedSeconds * 2 * Server.Random.NextSingle(), 1));
        if (residents.Progress >= 1) DecideMatch(match, residents);
        Server.Clock.RunAfter(ResidentStepTime, () => SimulateResidentPair(match, residents, expectedSeconds));
    }

    /// <summary>Adds the progress of both pairs to a message, and sends it to their lobbies.</summary>
    private void PushUpdate(RankedMatch match, SCRoomQualifyingGamePush push)
    {
        foreach (var side in match.Sides)
            if (!push.Houses.ContainsKey(side.Uid))
                push.Houses[side.Uid] = new Qualifying.Types.House { Uid = side.Uid, Progress = side.DisplayedProgress };
        foreach (var member in match.Sides.SelectMany(side => side.Lobby?.Members ?? [])) member.Push("room.qualifying.game_push", push);
    }

    private enum RewardKind
    {
        None,
        Coins,
        Tickets,
    }
}
