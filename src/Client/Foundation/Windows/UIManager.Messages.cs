namespace Client;

public sealed partial class UIManager
{
    /// <summary>Shows a message box with buttons.</summary>
    /// <param name="btnText">The buttons' labels, separated by "|".</param>
    /// <param name="onCloseEvent">Receives the index of the button that the player has clicked.</param>
    /// <param name="hasTags">Whether to apply colour tags. Don't use this for texts that other players have written.</param>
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

    /// <summary>Asks the player to choose between options that may cost something. Returns null if the dialog can't be shown.</summary>
    /// <param name="time">Seconds until the dialog closes by itself, or 0 for never.</param>
    /// <param name="template">The window template, which determines the design.</param>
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

    /// <summary>Shows a message from the server, either as a floating text or as a toast.</summary>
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
