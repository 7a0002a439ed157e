namespace Client;

/// <summary>A dialog with one or two buttons. Each button can show what it costs.</summary>
public sealed class UIMsgSecondaryConfirm : UIPopWindow<UIMsgSecondaryConfirm.MsgSecondaryConfirmArg>
{
    private const int FramesBetweenUpdates = 11;

    private static readonly Dictionary<ShowBtnEnum, int[]> ButtonIndices = new()
    {
        { ShowBtnEnum.Gray, [0] },
        { ShowBtnEnum.Blue, [1] },
        { ShowBtnEnum.GrayGray, [0, 2] },
        { ShowBtnEnum.GrayBlue, [0, 1] },
        { ShowBtnEnum.BlueGray, [1, 2] },
        { ShowBtnEnum.BlueBlue, [1, 3] },
    };

    /// <summary>The dialog's buttons, in the order grey, blue, grey, blue. At most two of them are visible.</summary>
    public UIMsgSecondaryBtnItem[] m_BtnItemArray = [];
    public Text? m_SignTxt;
    public Text? m_TitileTxt;
    public Text? m_InfoTxt;
    public Text? m_TimeTxt;

    /// <summary>A text that tells the player what they can do next.</summary>
    public Text? hint;

    private readonly List<UIMsgSecondaryBtnItem> m_BtnUseItemList = [];
    private MsgSecondaryConfirmArg? m_SecondaryConfirmArg;
    private double m_RecorTime;
    private bool m_IsShowTime;
    private int m_RecordFrame;

    public enum ShowBtnEnum
    {
        None,
        Gray,
        Blue,
        GrayGray,
        GrayBlue,
        BlueGray,
        BlueBlue,
    }

    protected override void OnOpened(MsgSecondaryConfirmArg? arg)
    {
        m_SecondaryConfirmArg = arg;
        Init();
    }

    public override void OnClosed()
    {
        base.OnClosed();
        m_BtnUseItemList.Clear();
    }

    public void Init()
    {
        if (m_SecondaryConfirmArg is not { } arg) return;
        SetBtnState(arg.ShowEnum);
        UIUtils.ShowLine(m_TitileTxt, arg.Title);
        if (m_InfoTxt is { } info) info.Value = arg.Info;
        // The ticket symbol means that something costs money. Replace it if all choices are free.
        if (m_SignTxt is { } sign && arg.SecondaryBtnItemList.TrueForAll(item => item.ExpenditureTxtInfo.Length == 0)) sign.Value = "💬";
        if (arg.SecondaryBtnItemList.Count != m_BtnUseItemList.Count) return;
        foreach (var (item, data) in m_BtnUseItemList.Zip(arg.SecondaryBtnItemList))
        {
            item.SetItemData(data, CloseAction, World.Ui.CausingButton);
            // Move the cancel button to the right, as in all other dialogs.
            if (data.OnBtnClickAction is null) item.Object.ChildIndex = item.Object.Parent!.Children.Count - 1;
        }
        SetTimeState(arg.TimeCountDown != 0);
    }

    public void SetBtnState(ShowBtnEnum visibleButtons)
    {
        foreach (var item in m_BtnItemArray) item.Object.IsActive = false;
        m_BtnUseItemList.Clear();
        if (m_BtnItemArray.Length != 4 || !ButtonIndices.TryGetValue(visibleButtons, out var slots)) return;
        foreach (var slot in slots) SetBtnArryIsActive(slot);
    }

    public void SetBtnArryIsActive(int buttonIndex)
    {
        m_BtnItemArray[buttonIndex].Object.IsActive = true;
        m_BtnUseItemList.Add(m_BtnItemArray[buttonIndex]);
    }

    public void SetTimeState(bool isCountdownVisible)
    {
        m_IsShowTime = isCountdownVisible;
        m_RecorTime = World.Time.Now;
        if (m_TimeTxt is { } time) time.Object.IsActive = isCountdownVisible;
    }

    /// <summary>Closes the dialog without choosing a button.</summary>
    public void OnClickClose()
    {
        if (m_IsClose) return;
        m_SecondaryConfirmArg?.CloseAction?.Invoke();
        CloseAction();
    }

    public void CloseAction() => Close();

    /// <summary>Closes the dialog without an animation, so that the player can't click another button.</summary>
    public override void Close()
    {
        if (!IsAlive || m_IsClose) return;
        base.Close();
        Release();
    }

    public override void OnHideBack() => ResetAnimationState();

    protected override void OnFrame()
    {
        if (!m_IsShowTime || ++m_RecordFrame < FramesBetweenUpdates) return;
        m_RecordFrame = 0;
        var left = m_SecondaryConfirmArg!.TimeCountDown - (int)(World.Time.Now - m_RecorTime);
        if (left < 1) OnClickClose();
        if (m_TimeTxt is { } time) time.Value = m_SecondaryConfirmArg.TimeCountDownInfo.Replace("{0}", left.ToString());
    }

    public sealed class MsgSecondaryConfirmArg
    {
        public string Title = "";
        public string Info = "";
        public ShowBtnEnum ShowEnum = ShowBtnEnum.GrayBlue;
        public List<UIMsgSecondaryBtnItem.SecondaryItemData> SecondaryBtnItemList = [];
        public Action? CloseAction;
        public int TimeCountDown;

        /// <summary>The countdown text. "{0}" is replaced by the remaining seconds.</summary>
        public string TimeCountDownInfo = "";
    }
}
