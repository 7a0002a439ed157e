using DefProto;

namespace Client;

/// <summary>The player's place, a gift for somebody, and another round or not.</summary>
public sealed class SubGameBombCatEndGift : SubGameBombCatGiftWindow
{
    public Text _TitileTxt;
    public SceneObject _SubShineObj;
    public SceneObject _SentObj;

    private protected override string Source => "BombCatEndGift";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (Game is not { } game || (arg as SCBombCatInfoPush)?.Players.GetValueOrDefault(DataManager.Instance.uid) is not { } self) return;
        Show(game.GetOnLinePlayerList, new[] { self.NormalGift, self.SpecialGift }.OfType<GiftGoods>(), game.EndChoice.Target, game.EndChoice.Gift);
        _TitileTxt.Value = $"第{self.Rank}名";
        _SubShineObj.IsActive = self.Rank <= 3;
        _SentObj.IsActive = game.IsSendGift;
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (ChosenTarget != 0) Game?.EndChoice = (ChosenTarget, ChosenGift);
    }

    public void OnClickHasSend() => Util.ShowFlyText("您已送出过礼物");

    public void OnClickAgain() => GameService.Instance.CSBombCatAgain(true, _ => Leave());

    public void OnClickReback() => GameService.Instance.CSBombCatAgain(false);

    private protected override void OnSent()
    {
        if (Game is not { } game) return;
        game.IsSendGift = true;
    }

    private void Leave()
    {
        Game?.ForgetEndGift();
        if (IsAlive) Close();
    }
}
