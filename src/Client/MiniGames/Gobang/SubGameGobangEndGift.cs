/*
 * Fills itself from the info push that it is opened with: Show finds the local player's entry and
 * takes the result, the gifts and the opponent from it. Sending a gift goes through SubGameGifts,
 * and only a successful purchase reaches OnGiftSent, which resets the game's gift state and closes
 * the window. The opponent's id is stored in Show, so Show has to run before a gift can be
 * addressed.
 */
using DefProto;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Client;

/// <summary>The result window of a gobang round. The player can give the opponent a gift, ask for another round, or leave.</summary>
public sealed class SubGameGobangEndGift : UIPopWindow<SCGobangInfoPush>
{
    public Text? _TitileTxt;
    public Text? _PlayerTxt;
    public Image? _PlayerIcon;
    public SubGameGobangEndGiftItem[] _SubGameGobangEndGiftItemArray;
    public SceneObject? _SpecialGiftObj;
    public SceneObject? _SentObj;

    /// <summary>The part of the window that offers gifts. It is hidden if there are none.</summary>
    public SceneObject offer;
    public SceneObject sendButton;

    private SCGobangInfoPush? _GobangInfoData;
    private long _OtherPlayerId;

    /// <summary>
    /// Null if no gobang game is current. Each use checks for that, so the window can also open on
    /// its own data, as in the gallery.
    /// </summary>
    private static SubGameGobang? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>();

    protected override void OnOpened(SCGobangInfoPush? arg)
    {
        // Start from the unsent state, so that the send button is there even if no game is found
        // below.
        SetSentObjState(false);
        _GobangInfoData = arg;
        if (_GobangInfoData?.Players is { } players && players.TryGetValue(DataManager.Instance.uid, out var self))
            Show(self, players.Values);
        if (Game is { } game) SetSentObjState(game.IsSendGift);
        GameService.Instance.RefreshAllMoney(0, 0, 0, "GobangEndGift_Open", 0);
    }

    public void OnSendGiftClick()
    {
        // Takes the first selected slot. No selection and a selected slot without gift data both
        // end in the message.
        if (_SubGameGobangEndGiftItemArray.FirstOrDefault(item => item.IsSelected)?.GiftInfo is not { } gift)
        {
            Util.ShowFlyText("请选择礼物");
            return;
        }
        // A failed purchase leaves the window open, so the player can try again.
        SubGameGifts.TryBuyGift(gift, _OtherPlayerId, "GobangEndGift", OnGiftSent, _ => Util.ShowFlyText("礼物购买失败"));
    }

    /// <summary>
    /// Closes only when the callback of the request runs, not at the click itself.
    /// </summary>
    public void OnClickAgain() => GameService.Instance.CSGobangAgain(true, _ => Close());

    public void OnClickReback() => GameService.Instance.CSGobangAgain(false);

    public void OnClickClose() => Close();

    public void SetTitleTxt(string title) => _TitileTxt?.Value = title;

    public void SetNameTxt(string name) => _PlayerTxt?.Value = name;

    /// <summary>
    /// The sent mark and the send button exclude each other: showing one hides the other.
    /// </summary>
    public void SetSentObjState(bool isShow)
    {
        _SentObj?.IsActive = isShow;
        sendButton.IsActive = !isShow;
    }

    public void SetSpecialGiftObjState(bool isShow) => _SpecialGiftObj?.IsActive = isShow;

    private void Show(DefProto.Gobang.Types.Player self, IEnumerable<DefProto.Gobang.Types.Player> allPlayers)
    {
        // A result without a text leaves the title as it is.
        if (SubGameGobang.GetResultText(self.Result) is { } title) SetTitleTxt(title);
        // Each result other than a win or a loss is shown as even, including a round that is still
        // being played.
        Get<RoundEnding>()!.Show(self.Result switch
        {
            Result.Rwin => RoundEnding.Outcome.Won,
            Result.Rlost => RoundEnding.Outcome.Lost,
            _ => RoundEnding.Outcome.Even,
        });
        offer.IsActive = self.NormalGift is not null || self.SpecialGift is not null;
        // Slot 0 holds the normal gift and slot 1 the special one, so the array needs at least two
        // items.
        _SubGameGobangEndGiftItemArray[0].SetData(self.NormalGift);
        _SubGameGobangEndGiftItemArray[1].SetData(self.SpecialGift);
        SetSpecialGiftObjState(self.SpecialGift is { IsSpecial: true });
        // With two players, this loop finds just the opponent, who then becomes the recipient in
        // OnSendGiftClick.
        foreach (var other in allPlayers.Where(player => player.Uid != self.Uid))
        {
            _OtherPlayerId = other.Uid;
            SetNameTxt(other.Nickname);
            FormTeamDataManager.Instance.ShowHeadPic(_PlayerIcon, other.PhotoUrl);
        }
    }

    private void OnGiftSent()
    {
        Game?.ResetShowGift();
        // Let the game open this window again after the gift has been shown.
        Game?.ShowEndGift = false;
        Close();
    }
}
