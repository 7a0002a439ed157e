/*
 * Answers the clients' billiards messages and keeps track of which cue each player uses. Messages
 * about a running match go to the scene's started round, a BilliardsRoom, which holds the match
 * state and decides whether an action is allowed; this class only turns the result into an answer.
 * The chosen cue and the time of the choice are saved per account, and ownership is checked again
 * at each read, so an expired cue falls back to the plain one.
 */
using DefProto;
using Google.Protobuf.WellKnownTypes;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;
using GoodsType = DefProto.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>The eight-ball billiards mini-game, for two players or two teams of two.</summary>
public sealed class Billiards(ParkServer server) : MiniGame<BilliardsRoom>(server, GameType.Billiards, seats: 2)
{
    /// <summary>
    /// Used as the fallback without an ownership check, so a cue is available even when nothing
    /// valid was chosen.
    /// </summary>
    internal const int PlainCue = 400001;

    /// <summary>
    /// Also the answer for a cue that has expired or isn't in the cue table, because OwnsCue treats
    /// these cases alike.
    /// </summary>
    private static readonly Refusal NotOwned = new("OBE-034", "that cue is not yours");

    /// <summary>Ratings of how well players do against residents. Residents aim worse if a player has lost several matches.</summary>
    internal SkillRatings Strengths { get; } = new(-3, 0);

    /// <summary>
    /// Teams alternate by seat: seats 0 and 2 form team 0, seats 1 and 3 form team 1.
    /// </summary>
    internal override int GetTeamOfSeat(int seat) => seat % 2;

    public override bool HasMode(ModeType mode) => mode is ModeType.Mt1V1 or ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch;

    public override void AddDetails(Lobby lobby, HouseGame game)
    {
        game.BilliardsParam = new HouseGame.Types.BilliardsParam();
        foreach (var seat in lobby.Seats.Values) game.BilliardsParam.CueIds[seat.Player.Uid] = GetCue(seat.Player);
        // In a team lobby, all seats count as one team with key 0. Otherwise seats are split by
        // parity, so two single players each get their own entry.
        foreach (var team in lobby.Seats.GroupBy(seat => lobby.IsTeam ? 0 : GetTeamOfSeat(seat.Key), seat => seat.Value.Player))
            game.BilliardsParam.TeamCueIds[team.Key] = GetCue(team);
    }

    /// <summary>Returns the cue that a player has chosen, or the plain cue if they don't own the chosen one any more.</summary>
    internal int GetCue(Player player) => player is Resident resident ? resident.Cue : FindChosenCue(player) ?? PlainCue;

    /// <summary>Returns the cue that a team plays with, which is the one that a member chose most recently.</summary>
    internal int GetCue(IEnumerable<Player> team) => GetCue(team.MaxBy(
        player => FindChosenCue(player) is null ? 0 : Server.Accounts.Load<Timestamp>(player.Uid, "cue chosen")?.Seconds ?? 0)!);

    /// <summary>
    /// Null means that nothing was saved or that the saved cue isn't owned now. Both GetCue methods
    /// rely on this to ignore expired choices.
    /// </summary>
    private int? FindChosenCue(Player player) =>
        Server.Accounts.Load<CSBilliardsChangeCue>(player.Uid, "cue") is { CueId: var cue } && OwnsCue(player, cue) ? cue : null;

    [Route("house.billiards.changeCue", RequiresDisk = true)]
    public Answer<SCBilliardsChangeCue> ChangeCue(Player player, CSBilliardsChangeCue request)
    {
        if (!OwnsCue(player, request.CueId)) return NotOwned;
        Server.Accounts.Save(player.Uid, "cue", request);
        // The team's GetCue compares these times in whole seconds; on a tie, the member listed
        // first wins. AddDetails reads both saved values, so they must be stored before the lobby
        // state is pushed.
        Server.Accounts.Save(player.Uid, "cue chosen", Timestamp.FromDateTimeOffset(Server.Clock.Now));
        Server.Get<Lobbies>().PushLobbyState(player);
        return new SCBilliardsChangeCue();
    }

    /// <summary>
    /// Comparing with true covers two refusals at once: no started round (null) and a report that
    /// the round rejects (false).
    /// </summary>
    [Route("room.billiards.roundState")]
    public Answer<SCBilliardsRoundState> HandleShotReport(Player player, Scene scene, CSBilliardsRoundState request) =>
        FindStartedRound(scene)?.TryApplyShotReport(player, request) == true ? new SCBilliardsRoundState() : NotNow;

    [Route("room.billiards.roundEnd")]
    public Answer<SCBilliardsRoundEnd> ApplyVerdict(Player player, Scene scene, CSBilliardsRoundEnd request) =>
        FindStartedRound(scene)?.TryApplyVerdict(player, request) == true ? new SCBilliardsRoundEnd() : NotNow;

    /// <summary>
    /// Sends no answer, so an update without a started round is silently dropped.
    /// </summary>
    [Route("room.billiards.balls")]
    public void UpdateBalls(Player player, Scene scene, CSBilliardsBallUpdate request) =>
        FindStartedRound(scene)?.UpdateBalls(player, request.Balls);

    [Route("room.billiards.broadcast")]
    public void RelayMessage(Player player, Scene scene, CSBilliardsBroadcast request) =>
        FindStartedRound(scene)?.RelayMessage(player, request.Data);

    [Route("room.billiards.startOperate")]
    public Answer<SCBilliardsStartOperate> TakeCue(Player player, Scene scene, CSBilliardsStartOperate request) =>
        FindStartedRound(scene)?.TryTakeCue(player) == true ? new SCBilliardsStartOperate() : NotNow;

    /// <summary>
    /// Succeeds even without a started round, unlike TakeCue, which can be refused.
    /// </summary>
    [Route("room.billiards.endOperate")]
    public SCBilliardsEndOperate ReturnCue(Player player, Scene scene, CSBilliardsEndOperate request)
    {
        FindStartedRound(scene)?.ReturnCue(player);
        return new SCBilliardsEndOperate();
    }

    [Route("room.billiards.giftInfo")]
    public Answer<SCBilliardsGiftInfo> OfferGift(Player player, Scene scene, CSBilliardsGiftInfo request) =>
        FindStartedRound(scene)?.TryOfferGift(player, request.GiftType) == true ? new SCBilliardsGiftInfo() : NotNow;

    /// <summary>Lets a player give up and leave the match.</summary>
    [Route("room.billiards.exit")]
    public SCBilliardsExit Exit(Player player, Scene scene, CSBilliardsExit request)
    {
        if (FindStartedRound(scene) is not null) Server.Get<Scenes>().Leave(player);
        return new SCBilliardsExit();
    }

    /// <summary>Lets a player leave after they have seen the result of the match.</summary>
    [Route("room.billiards.quit")]
    public SCBilliardsQuit AllowLeaving(Player player, Scene scene, CSBilliardsQuit request)
    {
        // Only notifies the player's own client; it doesn't remove them from the scene.
        player.Push("room.billiards.quit_push", new SCBilliardsQuitPush());
        return new SCBilliardsQuit();
    }

    /// <summary>Gives new players the plain cue. Players whose chosen cue has expired get the plain one back.</summary>
    public override void OnLogin(Player player)
    {
        if (player is Resident) return;
        // Looks at the id alone, so repeated logins don't add a second plain cue. No deadline is
        // set, and OwnsCue reads 0 as unlimited.
        if (player.Account.User.Props.All(props => props.Id != PlainCue))
        {
            Server.Accounts.Change(
                player.Account, user => user.Props.Add(new PlayerProps { Id = PlainCue, Amount = 1, Type = (int)GoodsType.Ecue }));
        }
        // Continues only for a saved, positive cue id that the player no longer owns.
        if (Server.Accounts.Load<CSBilliardsChangeCue>(player.Uid, "cue") is not { CueId: > 0 and var cue } || OwnsCue(player, cue)) return;
        // Resets the saved id to 0, so the next login stops at the check above and the message
        // isn't repeated.
        Server.Accounts.Save(player.Uid, "cue", new CSBilliardsChangeCue());
        var cues = Server.Tables.Get<TableBilliards_Cue>();
        if (cues?.Find(cue) is { } lost && cues.Find(PlainCue) is { } plain)
            Server.Get<Notices>().ShowOrSaveMessage(player.Uid, $"球杆“{lost.Name}”已到期，已为你换回“{plain.Name}”。");
    }

    /// <summary>
    /// The cue must be in the table and among the player's props. A deadline equal to the current
    /// time has already expired: 5000 no longer counts at 5000 ms, but 5001 does.
    /// </summary>
    private bool OwnsCue(Player player, int cue) =>
        Server.Tables.Get<TableBilliards_Cue>()?.Find(cue) is not null
        && player.Account.User.Props.Any(props => props.Id == cue && (props.Deadline == 0 || props.Deadline > Server.Clock.Milliseconds));
}
