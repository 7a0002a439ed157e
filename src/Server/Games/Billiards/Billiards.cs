using DefProto;
using Google.Protobuf.WellKnownTypes;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;
using GoodsType = DefProto.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>Eight-ball billiards, one against one or two against two.</summary>
public sealed class Billiards(ParkServer server) : MiniGame<BilliardsRoom>(server, GameType.Billiards, seats: 2)
{
    internal const int PlainCue = 400001;

    private static readonly Refusal NotOwned = new("OBE-034", "that cue is not yours");

    /// <summary>Nobody finds residents harder than they are to who is new.</summary>
    internal SkillRatings Strengths { get; } = new(-3, 0);

    internal override int SideOf(int seat) => seat % 2;

    public override bool HasMode(ModeType mode) => mode is ModeType.Mt1V1 or ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch;

    public override void Describe(Lobby lobby, HouseGame game)
    {
        game.BilliardsParam = new HouseGame.Types.BilliardsParam();
        foreach (var seat in lobby.Seats.Values) game.BilliardsParam.CueIds[seat.Player.Uid] = CueOf(seat.Player);
        foreach (var team in lobby.Seats.GroupBy(seat => lobby.IsTeam ? 0 : SideOf(seat.Key), seat => seat.Value.Player))
            game.BilliardsParam.TeamCueIds[team.Key] = CueOf(team);
    }

    /// <summary>The cue that a player has chosen, while it is theirs.</summary>
    internal int CueOf(Player player) => player is Resident resident ? resident.Cue : FindChosen(player) ?? PlainCue;

    /// <summary>A team plays with the cue that was chosen last.</summary>
    internal int CueOf(IEnumerable<Player> team) => CueOf(team.MaxBy(
        player => FindChosen(player) is null ? 0 : Server.Accounts.Load<Timestamp>(player.Uid, "cue chosen")?.Seconds ?? 0)!);

    private int? FindChosen(Player player) =>
        Server.Accounts.Load<CSBilliardsChangeCue>(player.Uid, "cue") is { CueId: var cue } && Owns(player, cue) ? cue : null;

    [Route("house.billiards.changeCue", RequiresDisk = true)]
    public Answer<SCBilliardsChangeCue> ChangeCue(Player player, CSBilliardsChangeCue request)
    {
        if (!Owns(player, request.CueId)) return NotOwned;
        Server.Accounts.Save(player.Uid, "cue", request);
        Server.Accounts.Save(player.Uid, "cue chosen", Timestamp.FromDateTimeOffset(Server.Clock.Now));
        Server.Get<Lobbies>().PushState(player);
        return new SCBilliardsChangeCue();
    }

    [Route("room.billiards.roundState")]
    public Answer<SCBilliardsRoundState> ChangeState(Player player, Scene scene, CSBilliardsRoundState request) =>
        Find(scene)?.ChangeState(player, request) == true ? new SCBilliardsRoundState() : NotNow;

    [Route("room.billiards.roundEnd")]
    public Answer<SCBilliardsRoundEnd> EndRound(Player player, Scene scene, CSBilliardsRoundEnd request) =>
        Find(scene)?.EndRound(player, request) == true ? new SCBilliardsRoundEnd() : NotNow;

    [Route("room.billiards.balls")]
    public void ShowBalls(Player player, Scene scene, CSBilliardsBallUpdate request) => Find(scene)?.ShowBalls(player, request.Balls);

    [Route("room.billiards.broadcast")]
    public void Broadcast(Player player, Scene scene, CSBilliardsBroadcast request) => Find(scene)?.Relay(player, request.Data);

    [Route("room.billiards.startOperate")]
    public Answer<SCBilliardsStartOperate> StartOperate(Player player, Scene scene, CSBilliardsStartOperate request) =>
        Find(scene)?.TakeCue(player) == true ? new SCBilliardsStartOperate() : NotNow;

    [Route("room.billiards.endOperate")]
    public SCBilliardsEndOperate EndOperate(Player player, Scene scene, CSBilliardsEndOperate request)
    {
        Find(scene)?.GiveCueBack(player);
        return new SCBilliardsEndOperate();
    }

    [Route("room.billiards.giftInfo")]
    public Answer<SCBilliardsGiftInfo> OfferGift(Player player, Scene scene, CSBilliardsGiftInfo request) =>
        Find(scene)?.OfferGift(player, request.GiftType) == true ? new SCBilliardsGiftInfo() : NotNow;

    /// <summary>The player has given up, and goes: nobody offers them a gift any more.</summary>
    [Route("room.billiards.exit")]
    public SCBilliardsExit Exit(Player player, Scene scene, CSBilliardsExit request)
    {
        if (Find(scene) is not null) Server.Get<Scenes>().Leave(player);
        return new SCBilliardsExit();
    }

    /// <summary>The player has seen the result and may go.</summary>
    [Route("room.billiards.quit")]
    public SCBilliardsQuit Quit(Player player, Scene scene, CSBilliardsQuit request)
    {
        player.Push("room.billiards.quit_push", new SCBilliardsQuitPush());
        return new SCBilliardsQuit();
    }

    /// <summary>Everybody has the plain cue for good, and plays with it again when the time of another one is over.</summary>
    public override void OnLogin(Player player)
    {
        if (player is Resident) return;
        if (player.Account.User.Props.All(props => props.Id != PlainCue))
        {
            Server.Accounts.Change(
                player.Account, user => user.Props.Add(new PlayerProps { Id = PlainCue, Amount = 1, Type = (int)GoodsType.Ecue }));
        }
        if (Server.Accounts.Load<CSBilliardsChangeCue>(player.Uid, "cue") is not { CueId: > 0 and var cue } || Owns(player, cue)) return;
        Server.Accounts.Save(player.Uid, "cue", new CSBilliardsChangeCue());
        var cues = Server.Tables.Get<TableBilliards_Cue>();
        if (cues?.Find(cue) is { } lost && cues.Find(PlainCue) is { } plain)
            Server.Get<Notices>().Tell(player.Uid, $"球杆“{lost.Name}”已到期，已为你换回“{plain.Name}”。");
    }

    private bool Owns(Player player, int cue) =>
        Server.Tables.Get<TableBilliards_Cue>()?.Find(cue) is not null
        && player.Account.User.Props.Any(props => props.Id == cue && (props.Deadline == 0 || props.Deadline > Server.Clock.Milliseconds));
}
