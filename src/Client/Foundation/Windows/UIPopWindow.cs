namespace Client;

/// <summary>A window that takes the stage: the newest is seen, the older ones wait behind it for their turn.</summary>
public class UIPopWindow : UIBase
{
    private const string Opens = "window_open";

    /// <summary>So long it takes to see a window that nobody has asked for, and to keep a finger from pressing, in milliseconds.</summary>
    private const int ReactionTime = 400;

    /// <summary>What closes the window; when none is named, the cross that stands on it.</summary>
    public Button? BtnClose;
    public bool CanCloseByMask = true;

    /// <summary>Darkens the world and takes its input; else the world is to be seen and used.</summary>
    public bool HasVeil = true;

    /// <summary>What is heard when it comes; nothing for a window that makes itself heard, or only asks for patience.</summary>
    public string openSound = Opens;

    private readonly List<UISubPopWindow> m_SubPopWindows = [];
    private bool m_IsHidding;
    private bool m_IsShowOver;

    /// <summary>
    /// When it came before a hand that was about to press something else; none for what the player's own click has opened.
    /// </summary>
    private double? cameAt;

    [NotASetting]
    public object? m_OpenArg;

    [NotASetting]
    public Action? m_CallBack;

    [NotASetting]
    public bool m_IsClose;

    /// <summary>Its player only looks around, or waits: others may ask them something over it.</summary>
    public virtual bool LetsOthersAsk => false;

    /// <summary>
    /// It only tells something, and Enter says that it has been read. Anywhere else that is the key to chat: it takes nothing back that
    /// the player waits for.
    /// </summary>
    public virtual bool IsNotice => false;

    /// <summary>Its player may be called elsewhere while it is open.</summary>
    public virtual bool LetsOthersCall => false;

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
        cameAt = World.Ui.Cause is null && World.Input.IsPointing ? World.Time.RealNow : null;
        TakePointer(!CanPlay);
        OnShow();
        if (openSound.Length > 0)
        {
            SoundManager.Instance.Play(openSound);
            // A result has its tune once: when it comes back from behind a gift, it sounds like any window.
            openSound = Opens;
        }
        if (!CanPlay)
        {
            OnShowOver();
            return;
        }
        Play("open", "hide");
        // The first picture of the window is already that of its opening.
        m_Animator!.Evaluate(0);
    }

    public override void Hide()
    {
        if (m_IsHidding) return;
        TakePointer(false);
        OnHide();
        // One that is on its way out ends with this, and leaves the list.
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

    /// <summary>Closes without an answer.</summary>
    public virtual void Withdraw() => Close();

    public override void OnOpened(object? arg) => ShowSubWindows();

    /// <summary>The open animation has ended; its clip calls this.</summary>
    public virtual void OnShowOver()
    {
        var left = CanPlay && cameAt is { } came ? (int)((came - World.Time.RealNow) * 1000) + ReactionTime : 0;
        if (left <= 0) BeUsed();
        else this.After(left, () =>
        {
            if (Object.IsActive && !m_IsHidding && !m_IsClose) BeUsed();
        });
    }

    /// <summary>The hide animation has ended; its clip calls this.</summary>
    public virtual void OnHideBack()
    {
        EndHiding();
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

    private void BeUsed()
    {
        m_IsShowOver = true;
        TakePointer(true);
        ShowSubWindows();
    }

    /// <summary>
    /// What is on its way out can still be seen, but no longer pressed; and a click that was on its way when the window came was meant
    /// for what lies behind.
    /// </summary>
    private void TakePointer(bool takes) => (Get<AlphaGroup>() ?? Object.Add<AlphaGroup>()).TakesPointer = takes;

    private protected void EndHiding() => m_IsHidding = m_IsShowOver = false;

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
        // Switched off in the middle of its way out, the animation's end would never come, and the others would wait for it.
        if (m_IsHidding && !Object.IsDying) OnHideBack();
    }
}
