using DefProto;

namespace Client;

/// <summary>The window that shows what the player has caught while fishing. They can keep it or give it away.</summary>
public sealed class ParkFishingResult : UIPopWindow<ParkFishingResult.Arg>
{
    public Image SkinImg;
    public Text Content;

    private Arg arg = new();

    protected override void OnOpened(Arg? arg)
    {
        this.arg = arg ?? new Arg();
        RewardView.Show(SkinImg, Content, "恭喜您钓到了一个藏宝瓶，里边竟然有", this.arg.fishingState?.Item);
    }

    public override void OnBtnClose() => End(arg.CloseCallback);

    public void OnClickTake() => End(arg.TakeCallback);

    /// <summary>Lets the player choose who gets the catch. This window stays open until they have decided.</summary>
    public void OnClickSend()
    {
        if (!m_IsClose) arg.SendCallback?.Invoke();
    }

    private void End(Action? callback)
    {
        if (m_IsClose) return;
        callback?.Invoke();
        Close();
    }

    public sealed class Arg
    {
        public Action? CloseCallback;
        public Action? SendCallback;
        public Action? TakeCallback;
        public FishingState? fishingState;
    }
}
