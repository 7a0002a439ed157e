using DefProto;

namespace Client;

/// <summary>What the player has found in a treasure box.</summary>
public sealed class JewelBoxResult : UIPopWindow
{
    public Image SkinImg;
    public Text Content;

    private Arg arg = new();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        this.arg = arg as Arg ?? new Arg();
        RewardView.Show(SkinImg, Content, "恭喜你开启了宝箱，里边竟然有", this.arg.item);
    }

    public override void OnBtnClose() => End(arg.CloseCallback);

    public void OnClickTake() => End(arg.TakeCallback);

    private void End(Action? callback)
    {
        if (m_IsClose) return;
        callback?.Invoke();
        Close();
    }

    public sealed class Arg
    {
        public Action? CloseCallback;
        public Action? TakeCallback;
        public Item? item;
    }
}
