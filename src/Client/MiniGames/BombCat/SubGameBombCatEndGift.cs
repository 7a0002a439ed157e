using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>
/// The window after a round of Bomb Cat. It shows the player's rank, offers gifts for others, and asks whether to play again.
/// </summary>
public sealed class SubGameBombCatEndGift : SubGameBombCatGiftWindow
{
    private static readonly string[] Medals = ["🥇", "🥈", "🥉"];

    /// <summary>Title colours for the first two ranks, for the third, and for all lower ones.</summary>
    private static readonly Color[] TitleColors = [new(1, 1, 1), new(0.9f, 0.9f, 0.94f), new(0.78f, 0.8f, 0.88f)];

    public Text _TitileTxt;
    public Image _TitleBg;
    public Text _PlayerTxt;
    public SceneObject _SubShineObj;
    public Text winner;
    public SceneObject _SentObj;

    /// <summary>The part of the window that offers gifts. It's hidden if there are none.</summary>
    public SceneObject offer;
    public SceneObject sendButton;

    private protected override string PurchaseSource => "BombCatEndGift";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (Game is not { } game || arg is not SCBombCatInfoPush { Players: var all }) return;
        if (all.GetValueOrDefault(DataManager.Instance.uid) is not { } self) return;
        Show(
            game.GetOnLinePlayerList, new[] { self.NormalGift, self.SpecialGift }.OfType<GiftGoods>(), game.LastEndGiftChoice.Target,
            game.LastEndGiftChoice.Gift);
        _TitileTxt.Value = $"第{self.Rank}名";
        Get<RoundEnding>()!.Show(self.Rank == 1 ? RoundEnding.Outcome.Won : RoundEnding.Outcome.Lost);
        _TitleBg.Color = TitleColors[Math.Clamp(self.Rank - 2, 0, TitleColors.Length - 1)];
        _SubShineObj.IsActive = self.Rank <= Medals.Length;
        _SubShineObj.Get<Text>()!.Value = Medals[Math.Clamp(self.Rank, 1, Medals.Length) - 1];
        winner.Value = string.Join("和", all.Values.Where(player => player.Rank == 1).Select(player => player.Nickname)) + "取得了胜利";
        winner.Object.IsActive = self.Rank != 1;
        offer.IsActive = self.NormalGift is not null || self.SpecialGift is not null;
        _SentObj.IsActive = game.IsSendGift;
        sendButton.IsActive = !game.IsSendGift;
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (ChosenReceiver != 0) Game?.LastEndGiftChoice = (ChosenReceiver, ChosenGiftId);
    }

    public void OnClickHasSend() => Util.ShowFlyText("您已送出过礼物");

    public void OnClickAgain() => GameService.Instance.CSBombCatAgain(true, _ => CloseForRematch());

    public void OnClickReback() => GameService.Instance.CSBombCatAgain(false);

    protected override void OnFrame()
    {
        base.OnFrame();
        _PlayerTxt.Value = ChosenReceiver == 0 ? "请先选择一个好友" : "送大家一份小礼物吧";
    }

    private protected override void OnGiftSent() => Game?.IsSendGift = true;

    private void CloseForRematch()
    {
        Game?.CancelEndGiftWindow();
        if (IsAlive) Close();
    }
}
