namespace Client;

/// <summary>A pop-up window. Only the newest one is visible. The older ones reappear when it closes.</summary>
public class UIPopWindow : UIBase
{
    private const string Opens = "window_open";

    /// <summary>Milliseconds before an unexpected window can be clicked, so that the player doesn't close it by accident.</summary>
    private const int ReactionTime = 400;

    /// <summary>The button that closes the window. By default, this is the button named "close".</summary>
    public Button? BtnClose;
    public bool CanCloseByMask = true;

    /// <summary>Whether the scene behind the window is darkened, and ignores clicks.</summary>
    public bool HasVeil = true;

    /// <summary>The sound that plays when the window opens, or an empty text for silence.</summary>
    public string openSound = Opens;

    private readonly List<UISubPopWindow> m_SubPopWindows = [];
    private bool m_IsHidding;
    private bool m_IsShowOver;

    /// <summary>
    /// The time at which the window appeared unexpectedly, in seconds. Null if the player opened it, or wasn't using the pointer.
    /// </summary>
    private double? appearedAt;

    [NotASetting]
    public object? m_OpenArg;

    [NotASetting]
    public Action? m_CallBack;

    [NotASetting]
    public bool m_IsClose;

    /// <summary>Whether questions from other players, such as invitations to a ride, may appear above this window.</summary>
    public virtual bool AllowsQuestions => false;

    /// <summary>Whether the window only shows a message, so that the player can close it with the Enter key.</summary>
    public virtual bool IsNotice => false;

    /// <summary>Whether invitations to another scene may appear above this window.</summary>
    public virtual bool AllowsSceneInvitations => false;

    public override void Open(object? arg)
    {
        m_OpenArg = arg;
        Object.IsActive = true;
        OnOpened(arg);
    }

    public override void Show()
    {
        if (m_IsClose) return;
        Object.IsActive = true;
        appearedAt = World.Ui.CausingButton is null && World.Input.IsPointerActive ? World.Time.RealNow : null;
        SetClickable(!CanPlay);
        OnShow();
        if (openSound.Length > 0)
        {
            SoundManager.Instance.Play(openSound);
            // Play a special sound only once. When the window reappears, it uses the normal one.
            openSound = Opens;
        }
        if (!CanPlay)
        {
            OnShowOver();
            return;
        }
        Play("open", "hide");
        // Show the first frame of the animation now. Otherwise, the window would be fully visible for a moment.
        m_Animator!.AdvanceAndApplyPose(0);
    }

    public override void Hide()
    {
        if (m_IsHidding) return;
        SetClickable(false);
        OnHide();
        // Loop backwards, because a sub-window that is closing removes itself from the list when it is hidden.
        for (var i = m_SubPopWindows.Count - 1; i >= 0; i--) m_SubPopWindows[i].Object.IsActive = false;
        if (!CanPlay)
        {
            OnHideBack();
            return;
        }
        m_IsHidding = true;
        Play("hide", "open");
    }

    public override void Close()
    {
        if (m_IsClose) return;
        m_IsClose = true;
        if (openSound.Length > 0) SoundManager.Instance.Play("window_close");
        OnClosed();
        if (CanPlay) Hide();
        else OnHideBack();
    }

    /// <summary>Closes the window without an answer from the player.</summary>
    public virtual void CloseWithoutAnswer() => Close();

    public override void OnOpened(object? arg) => ShowSubWindows();

    /// <summary>Called by the opening animation when it ends, or directly if the window has no animation.</summary>
    public virtual void OnShowOver()
    {
        var left = CanPlay && appearedAt is { } came ? (int)((came - World.Time.RealNow) * 1000) + ReactionTime : 0;
        if (left <= 0) FinishShowing();
        else this.RunAfter(left, () =>
        {
            if (Object.IsActive && !m_IsHidding && !m_IsClose) FinishShowing();
        });
    }

    /// <summary>Called by the hiding animation when it ends, or directly if the window has no animation.</summary>
    public virtual void OnHideBack()
    {
        ResetAnimationState();
        if (!m_IsClose)
        {
            Object.IsActive = false;
            UIManager.Instance.OnPopWindowHideEnded(this);
            return;
        }
        UIManager.Instance.ClosePopWindow(this);
        foreach (var window in m_SubPopWindows.ToArray()) window.Close();
        m_CallBack?.Invoke();
        OnCloseHideBack();
    }

    public virtual void OnCloseHideBack() { }

    public virtual void OnBtnClose() => Close();

    public void AddSubWindow(UISubPopWindow window)
    {
        m_SubPopWindows.Add(window);
        window.SetParent(this);
    }

    public void RemoveSubWindow(UISubPopWindow window) => m_SubPopWindows.Remove(window);

    public int SubWindowCount() => m_SubPopWindows.Count;

    public List<UISubPopWindow> GetSubWinows() => m_SubPopWindows;

    public bool IsShowOver() => m_IsShowOver;

    public void ShowSubWindows()
    {
        foreach (var window in m_SubPopWindows)
            if (window.IsActivity) window.Show();
    }

    private void FinishShowing()
    {
        m_IsShowOver = true;
        SetClickable(true);
        ShowSubWindows();
    }

    private void SetClickable(bool isClickable) => (Get<AlphaGroup>() ?? Object.Add<AlphaGroup>()).TakesPointer = isClickable;

    private protected void ResetAnimationState() => m_IsHidding = m_IsShowOver = false;

    protected override void OnCreate()
    {
        base.OnCreate();
        if (BtnClose is null && (Object.Find("close") ?? Object.Find("body/close"))?.Get<Button>() is { Click.Bindings.Count: 0 } cross)
            BtnClose = cross;
    }

    protected override void OnEnable() => BtnClose?.Click.Add(OnBtnClose);

    protected override void OnDisable()
    {
        BtnClose?.Click.RemoveAll();
        // The hiding animation stops when the window is disabled. Finish hiding now, because the next window waits for it.
        if (m_IsHidding && !Object.IsDying) OnHideBack();
    }
}
