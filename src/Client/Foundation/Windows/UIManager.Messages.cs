namespace Client;

public sealed partial class UIManager
{
    /// <summary>Asks or tells the player something.</summary>
    /// <param name="btnText">The buttons' texts with "|" between them.</param>
    /// <param name="onCloseEvent">Gets the index of the button that was pressed.</param>
    /// <param name="hasTags">Reads colour tags: only for texts in which nobody else's words stand.</param>
    public UIMsgBox? ShowMsgBox(
        string content, string btnText, Action<object>? onCloseEvent = null, bool autoClose = true, bool destroyOnLoad = true,
        string? title = null, bool hasTags = false)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIMsgBox)?.Get<UIMsgBox>() is not { } box) return null;
        box.DontAutoDestroy = !destroyOnLoad;
        box.Open(
            new UIMsgBox.UIMsgBoxArg { title = title, content = content, btnText = btnText, autoClose = autoClose, hasTags = hasTags });
        box.Show();
        if (onCloseEvent is not null) box.OnCloseEvent += onCloseEvent;
        box.Object.SetParent(UIRoot.Instance.m_MsgBox);
        return box;
    }

    /// <summary>Asks for a decision that may cost something; none when the dialog can't be shown.</summary>
    /// <param name="time">Seconds until it closes by itself; 0 for never.</param>
    /// <param name="template">Another look.</param>
    public UIMsgSecondaryConfirm? ShowSecondaryConfirm(
        string title, string info, List<UIMsgSecondaryBtnItem.SecondaryItemData> itemDataList, UIMsgSecondaryConfirm.ShowBtnEnum showEnum,
        Action? closeAction = null, int time = 0, string timeInfo = "", string template = UIDef.UIMsgSecondaryConfirm)
    {
        if (ResourceManager.Instance.LoadSceneObject(template)?.Get<UIMsgSecondaryConfirm>() is not { } dialog)
            return null;
        dialog.Open(new UIMsgSecondaryConfirm.MsgSecondaryConfirmArg
        {
            Title = title,
            Info = info,
            ShowEnum = showEnum,
            SecondaryBtnItemList = itemDataList,
            CloseAction = closeAction,
            TimeCountDown = time,
            TimeCountDownInfo = timeInfo,
        });
        dialog.Show();
        dialog.Object.SetParent(UIRoot.Instance.m_MsgBox);
        return dialog;
    }

    /// <summary>Shows what the server has to say, in the way that it asks for.</summary>
    public void ShowServerMessage(DefProto.Event.Types.ServerMessageParam? param)
    {
        if (param is null) return;
        switch (param.Type)
        {
            case 0: Util.ShowFlyText(param.Body, 2); break;
            case 1: ToastTextQueue.ToastText(param.Body, 5, ToastTextQueue.TYPE.TEXT); break;
            case 2: ToastTextQueue.ToastText(param.Body, 5, ToastTextQueue.TYPE.GIFT); break;
        }
    }
}
