/*
 * Shows one seat at the table: portrait, card count, turn timer, bomb and gift button.
 * SetBombCatPlayerData must come first, since other methods read PlayerData. SetCardId marks the
 * player as a possible target and stores the card; the next click on the portrait then plays that
 * card through the main UI. Without a stored card, a click leads to the gift window instead. New
 * player data clears the stored card again.
 */
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using PlayerInfo = DefProto.BombCat.Types.Player;
using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>A player at the table in Bomb Cat. Clicking their portrait uses the selected card on them, or opens the gift window.</summary>
public sealed class SubGameBombCatPlayerItem : Component
{
    private const int MaxNameLength = 4;

    public Image _PlayerIconImg;
    public Text _PlayerNameTxt;
    public Image _TimerImg;
    public Text _CardNumTxt;
    public SceneObject _ArrowObj;
    public SceneObject _TurnObj;
    public Text _TurnTxt;
    public SceneObject _GiftBtnObj;
    public SceneObject _BombObj;
    public SceneObject lostMark;
    public SubGameMainUIBombCat _SubGameMainUIBombCat;

    /// <summary>
    /// Server time in milliseconds when this player's turn began, or 0 when it's not their turn,
    /// which stops OnFrame from updating the timer.
    /// </summary>
    private long _BeginTime;
    private long _TurnCountDownTime;
    private long _CurrentPlayCardId;
    /// <summary>
    /// CtIdle means that no card is waiting for a target. OnClickHead decides by this field, not by
    /// the card ID.
    /// </summary>
    private CardType _CardType;

    [NotASetting]
    public PlayerInfo? PlayerData { get; private set; }

    /// <summary>Whether the local player is a spectator, who can't throw gifts.</summary>
    private static bool IsSpectator => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.IsSpectator != false;

    public void SetBombCatPlayerData(PlayerInfo data)
    {
        PlayerData = data;
        _PlayerNameTxt.Value = Util.GetStringWithMaxLength(data.Nickname, MaxNameLength, "...");
        FormTeamDataManager.Instance.ShowHeadPic(_PlayerIconImg, data.PhotoUrl);
        lostMark.IsActive = data.Result == Result.Rlose;
        _PlayerIconImg.Color = lostMark.IsActive ? new Color(1, 1, 1, 0.35f) : Color.White;
        _CardNumTxt.Value = data.Cards.Count.ToString();
        // Shown only from two turns up: a RoundCount of 2 gives "X2", while 1 gives an empty text.
        _TurnTxt.Value = data.RoundCount > 1 ? $"X{data.RoundCount}" : "";
        StopOfferingAsTarget();
    }

    /// <summary>Stops offering this player as the target of a card.</summary>
    public void StopOfferingAsTarget()
    {
        _ArrowObj.IsActive = false;
        (_CurrentPlayCardId, _CardType) = (-1, CardType.CtIdle);
    }

    /// <summary>
    /// PlayerData is read last, so it may be null only while an earlier condition already hides the
    /// button.
    /// </summary>
    public void SetRunState(Phase phase, bool isOut) =>
        _GiftBtnObj.IsActive = phase == Phase.Running && !isOut && !IsSpectator && PlayerData!.Uid != DataManager.Instance.uid;

    public void SetTurnPlayer(long currentPlayerUid, long turnStartTime, long turnEndTime)
    {
        var isOwn = currentPlayerUid == PlayerData?.Uid;
        _TurnObj.IsActive = isOwn;
        (_BeginTime, _TurnCountDownTime) = isOwn ? (turnStartTime, turnEndTime - turnStartTime) : (0, 0);
        // OnFrame no longer touches the timer once _BeginTime is 0, so the last fill has to be
        // cleared here.
        if (!isOwn) _TimerImg.Fill = 0;
    }

    public void SetBombCatState(bool holdsBomb) => _BombObj.IsActive = holdsBomb;

    /// <summary>Offers this player as the target of a card.</summary>
    public void SetCardId(long cardId, CardType cardType)
    {
        (_CurrentPlayCardId, _CardType) = (cardId, cardType);
        _ArrowObj.IsActive = true;
    }

    public void OnClickHead()
    {
        if (PlayerData is null) return;
        // A waiting card takes priority over gifts. Otherwise, a click on one's own portrait does
        // nothing, nor does one while WasChoosingTarget is set.
        if (_CardType != CardType.CtIdle) UseCardOnPlayer(_CurrentPlayCardId, _CardType);
        else if (PlayerData.Uid != DataManager.Instance.uid && !_SubGameMainUIBombCat.WasChoosingTarget) OnClickGift();
    }

    public void UseCardOnPlayer(long cardId, CardType type)
    {
        // The pattern covers both card types before the && applies, so robbing and knocking alike
        // are refused against an empty hand. Other types are played whatever the target holds.
        if (type is CardType.CtRob or CardType.CtKnock && PlayerData!.Cards.Count == 0) Util.ShowFlyText("没有使用对象");
        else _SubGameMainUIBombCat.Play(cardId, type, PlayerData!.Uid);
    }

    public void OnClickGift()
    {
        if (!_SubGameMainUIBombCat._IsUsingCard
            && !IsSpectator
            && PlayerData is { } player
            && SubGameManager.Instance.IsPlayerOnline(player.Uid))
            UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatRunGift, args: player);
    }

    protected override void OnFrame()
    {
        if (_BeginTime != 0)
        {
            // The fill falls from 1 to 0 over the turn. With a start of 10000 and an end of 25000,
            // the length is 15000, so at 17500 the fill is 1 - 7500 / 15000 = 0.5.
            _TimerImg.Fill = Math.Clamp(
                1 - (float)(TimeUtil.GetServerTimeStampToMilliseconds_FromCache() - _BeginTime) / _TurnCountDownTime, 0, 1);
        }
    }
}
