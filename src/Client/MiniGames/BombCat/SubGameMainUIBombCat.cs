/*
 * Draws the whole table from the latest server push. OnStart calls SubGameBombCatStart, which
 * chooses the seats in use and passes the game's stored state to SubGameBombCatDataUpdate; later
 * pushes reach that method through the event dispatcher. It refreshes the offer of new cards, the
 * seats, the buttons and the hand, in an order that matters because the later steps read what the
 * earlier ones set. Between pushes, OnFrame only runs the countdown of that offer.
 */
using DefProto;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>The screen of Bomb Cat, with the players at the table, the player's own cards, and the buttons for their turn.</summary>
public sealed partial class SubGameMainUIBombCat : UITopWindow
{
    /// <summary>The players at the table, in the order of the seats.</summary>
    public SubGameBombCatPlayerItem[] _BombCatPlayerArray = [];
    public SceneObject drawButton;
    public SceneObject playButton;
    public SceneObject giveButton;
    public SceneObject _MaskObj;
    public Text _SurpluseNumTxt;
    public Text _ProbabilityTxt;
    public SceneObject _ExchangeCardObj;
    public Text _ExchangePriceTxt;
    public Text _ExchangeTimeTxt;
    public SceneObject _SelfCurrentObj;
    public SceneObject _RunGiftObj;
    public SceneObject _WaitPlayObj;
    public SceneObject _TargetPlayerSelectObj;
    public SceneObject _RequestObj;

    /// <summary>Tells the player that they are out, while the others go on playing.</summary>
    public SceneObject outMark;

    /// <summary>
    /// Holds just the seats in use, in ascending order. UpdatePlayerData pairs them by position
    /// with the game's PlayerList, so both need the same order.
    /// </summary>
    private readonly List<SubGameBombCatPlayerItem> _CurrentPlayerItemList = [];
    /// <summary>
    /// Keeps the waiting notice up through later pushes once a watched round has ended, until
    /// SubGameBombCatStart clears it.
    /// </summary>
    private bool _IsSpectatorWait;
    /// <summary>
    /// Recomputed on each push. While it is true, Play sends the chosen card as the answer to a
    /// request instead of as a move.
    /// </summary>
    private bool mustGiveCard;
    /// <summary>
    /// Server time in milliseconds at which the offer of new cards ends, or 0 when no countdown is
    /// running.
    /// </summary>
    private long _StartTime;

    /// <summary>Whether the player is choosing on whom to use a card.</summary>
    public bool _IsUsingCard => _MaskObj.IsActive;

    private static long OwnUid => DataManager.Instance.uid;

    private static SubGameBombCat? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>();

    public void SetWaitPlayObjState(bool isShown) => _WaitPlayObj.IsActive = isShown;

    public void OnClickDrawCard() => GameService.Instance.CSBombCatDraw();

    /// <summary>Buys new cards for the player. This is possible once, before the first turn.</summary>
    public void OnClickExchangeCard()
    {
        // A true result from the coin check ends the method here, before anything is bought.
        if (Game?.BombCatInfoData?.Config is not { } offer
            || RechargeManager.Instance.CheckCoinAndrRecharge(offer.RedealPrice, "BombCatRedeal"))
            return;
        GameService.Instance.GoodsBuyAndUse(offer.RedealPropsId, 1, 0, DefProto.Type.Eprops, _ =>
        {
            // The reply can arrive after this window has gone, so the button is touched only if
            // the window is still alive.
            if (IsAlive) _ExchangeCardObj.IsActive = false;
        }, (_, _) => Util.ShowFlyText("来不及换手牌了"));
    }

    public void OnClickRunGift() => UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatSpecialGift);

    protected override void OnStart()
    {
        Util.PingAndSyncTime();
        // The template is only copied for each card in the hand, so it must stay hidden itself.
        _CardTemplate.Object.IsActive = false;
        _DesTxt.Object.Parent!.IsActive = false;
        // Draws the state the game already holds, so the screen doesn't have to wait for the next
        // push.
        SubGameBombCatStart();
        var events = EventDispatcher.Instance;
        events.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatDataUpdate, SubGameBombCatDataUpdate);
        events.AddListener(EventType.SubGameBombCatStart, SubGameBombCatStart);
        events.AddListener(EventType.SubGameBombCatEndSpectator, SubGameBombCatEndSpectator);
        GameService.Instance.RefreshAllMoney(0, 0, 0, "BombCatScene_Start", 0);
    }

    protected override void OnFrame()
    {
        if (_StartTime == 0) return;
        var left = _StartTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        // Integer division drops the fraction, so 4999 ms shows as 4 seconds. The lower limit of 0
        // keeps a late frame from showing a negative number.
        _ExchangeTimeTxt.Value = $"更换({Math.Max(left, 0) / 1000}S)";
        if (left >= 0) return;
        _StartTime = 0;
        _ExchangeCardObj.IsActive = false;
        SetWaitPlayObjState(false);
    }

    private void SubGameBombCatStart()
    {
        _IsSpectatorWait = false;
        // With no IDs left, UpdateCardObjects destroys the old card objects. The next cards then
        // count as a first deal, which puts defuse cards in front.
        _SelfCardsList.Clear();
        UpdateCardObjects();
        if (Game is not { } game) return;
        var seats = game.ShowPlayerIndex();
        _CurrentPlayerItemList.Clear();
        for (var i = 0; i < _BombCatPlayerArray.Length; i++)
        {
            _BombCatPlayerArray[i].Object.IsActive = seats.Contains(i);
            if (seats.Contains(i)) _CurrentPlayerItemList.Add(_BombCatPlayerArray[i]);
        }
        // Without stored data, an empty push clears the counters and shows the waiting notice,
        // because it contains no players.
        SubGameBombCatDataUpdate(game.BombCatInfoData ?? new SCBombCatInfoPush());
    }

    private void SubGameBombCatDataUpdate(SCBombCatInfoPush push)
    {
        if (Game is not { } game) return;
        var self = push.Players.GetValueOrDefault(OwnUid);
        var isRunning = push.Phase == Phase.Running && push.CurrentPlayerUid != 0;
        _RunGiftObj.IsActive = isRunning && self?.SpecialGift is not null;
        // The list of players is empty until everyone has arrived and the cards are dealt.
        var isDealt = push.Players.Count > 0;
        _SurpluseNumTxt.Value = isDealt ? $"{push.DrawDeckCount}张" : "";
        // The value is a fraction and the cast cuts off decimals, so 0.337 shows as 33%.
        _ProbabilityTxt.Value = isDealt ? $"{(int)(push.DrawBombPercent * 100)}%" : "";
        ShowRedealOffer(push, self);
        // This must run before UpdateButtons, which reads mustGiveCard. UpdateOwnCards comes after
        // both, because it checks whether the play button is active before it offers targets
        // again.
        UpdatePlayerData(game, push);
        UpdateButtons(push, self);
        UpdateOwnCards(push, self);
        SetWaitPlayObjState(_IsSpectatorWait || !isDealt);
    }

    private void ShowRedealOffer(SCBombCatInfoPush push, DefProto.BombCat.Types.Player? ownPlayer)
    {
        // The offer needs all three: nobody's turn has begun, the player hasn't exchanged cards
        // yet, and the start time is still ahead. A missing own player, as for someone not at the
        // table, also means no offer.
        var isOffered = push.CurrentPlayerUid == 0
            && ownPlayer is { IsRedealed: false }
            && TimeUtil.GetServerTimeStampToMilliseconds() < push.StartTime;
        _StartTime = isOffered ? push.StartTime : 0;
        _ExchangeCardObj.IsActive = isOffered;
        if (isOffered) _ExchangePriceTxt.Value = $"是否花费{push.Config?.RedealPrice ?? 0}金币更换手牌？";
    }

    private void UpdatePlayerData(SubGameBombCat game, SCBombCatInfoPush push)
    {
        // True while the last play is a rob card aimed at this player, who then has to choose a
        // card to hand over.
        mustGiveCard = push.Play is { } play && play.TargetPlayerUid == OwnUid && game.GetCardType(play.CardId) == CardType.CtRob;
        if (mustGiveCard) Util.ShowFlyText("选择一张手牌交给对方");
        foreach (var (seat, player) in _CurrentPlayerItemList.Zip(game.PlayerList))
        {
            // A bomb among the cards of a player who has lost is ignored, so their seat doesn't
            // show one.
            var holdsBomb = player.Result != Result.Rlose && player.Cards.Values.Any(card => card.Type == CardType.CtBomb);
            seat.SetBombCatPlayerData(player);
            seat.SetRunState(push.Phase, player.Result == Result.Rlose);
            seat.SetTurnPlayer(game.AwaitedPlayer, push.OperationStartTime, push.OperationEndTime);
            seat.SetBombCatState(holdsBomb);
        }
    }

    private void UpdateButtons(SCBombCatInfoPush push, DefProto.BombCat.Types.Player? ownPlayer)
    {
        // The other side of mustGiveCard: this player has robbed someone and waits for the card.
        // Their turn buttons stay hidden meanwhile, although CurrentPlayerUid may still be theirs.
        var isAsking = push.Play is { } play && play.PlayPlayerUid == OwnUid && Game!.GetCardType(play.CardId) == CardType.CtRob;
        var isOwnTurn = push.Phase == Phase.Running
            && ownPlayer is { Result: Result.Rplaying }
            && push.CurrentPlayerUid == OwnUid
            && !isAsking
            && !mustGiveCard;
        _SelfCurrentObj.IsActive = drawButton.IsActive = playButton.IsActive = isOwnTurn;
        giveButton.IsActive = _RequestObj.IsActive = mustGiveCard;
        _TargetPlayerSelectObj.IsActive = isAsking;
        outMark.IsActive = push.Phase == Phase.Running && ownPlayer is { Result: Result.Rlose };
    }

    private void SubGameBombCatEndSpectator()
    {
        // Only a spectator whose round has reached the settle phase gets the waiting notice;
        // otherwise the event changes nothing.
        if (Game is not { IsSpectator: true, BombCatInfoData.Phase: Phase.Settle }) return;
        _IsSpectatorWait = true;
        SetWaitPlayObjState(true);
    }
}
