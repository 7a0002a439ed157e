/*
 * Shows the reward passed in Arg. Closing and taking both finish in End and differ only in the
 * callback that runs, so the avatar hint follows either one.
 */
using DefProto;

namespace Client;

/// <summary>The window that shows what the player has found in a treasure box.</summary>
public sealed class JewelBoxResult : UIPopWindow<JewelBoxResult.Arg>
{
    public Image SkinImg;
    public Text Content;

    private Arg arg = new();

    protected override void OnOpened(Arg? arg)
    {
        // An empty Arg replaces null, so End can read the callbacks without a check.
        this.arg = arg ?? new Arg();
        RewardView.Show(SkinImg, Content, "恭喜你开启了宝箱，里边竟然有", this.arg.item);
    }

    public override void OnBtnClose() => End(arg.CloseCallback);

    public void OnClickTake() => End(arg.TakeCallback);

    private void End(Action? callback)
    {
        if (m_IsClose) return;
        callback?.Invoke();
        Close();
        RewardView.ShowAvatarHint(arg.item);
    }

    public sealed class Arg
    {
        public Action? CloseCallback;
        public Action? TakeCallback;
        public Item? item;
    }
}
