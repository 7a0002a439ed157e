namespace Client;

/// <summary>Lets the player choose a skill for the next round of a duel before the countdown ends.</summary>
public sealed partial class UIDuelPanel
{
    private const string DuelGuideShowKey = "DuelGuideShow";

    /// <summary>The first countdown waits for at most this many seconds while the player reads the instructions.</summary>
    private const float MaxReadingTime = 20;

    /// <summary>The skills that the player can choose from. The first one is used if they don't confirm a choice in time.</summary>
    public UIDuelSkillItem[] allSkillItems = [];
    public ToggleGroup SkillToggleGroup;
    public SceneObject SkillPanelGo;
    public Text? CoinCountText;
    public float selectSkillDuration = 15;
    public Text SelectSkillCountdownText;
    public Text TipText;
    public SceneObject GuidePanelGo;
    public SceneObject GuideBtnGo;

    private float readingTime = MaxReadingTime;
    private bool isInSkillSelect;
    private float selectSkillTimer;
    private int lastShowCountdown;

    private UIDuelSkillItem defaultSkillItem => allSkillItems[0];

    public void InitSkillPanel()
    {
        foreach (var item in allSkillItems) item.Setup();
    }

    public void ShowSkillPanel()
    {
        SkillPanelGo.IsActive = true;
        UpdateSkillPanel();
        HideTipText();
        CoinCountText?.Value = $"拥有 : {DuelDataManager.Instance.SelfCoin}";
        if (ShouldShowGuide()) ShowGuidePanel();
        else HideGuidePanel();
        StartSelectSkillCountdown();
    }

    public void UpdateSkillPanel()
    {
        foreach (var item in allSkillItems) item.UpdateState();
        defaultSkillItem.Toggle.IsOn = true;
    }

    public void HideSKillPanel()
    {
        SkillPanelGo.IsActive = false;
        isInSkillSelect = false;
        readingTime = 0;
        if (GuidePanelGo.IsActive) HideGuidePanel();
    }

    public void OnConfirmSkill()
    {
        if (SkillToggleGroup.Chosen?.Get<UIDuelSkillItem>() is not { } chosen) return;
        GameService.Instance.DuelAction(
            chosen.SkillID,
            _ =>
            {
                // Ignore an answer that arrives after the round has started.
                if (!IsAlive || !SkillPanelGo.IsActive) return;
                HideSKillPanel();
                ShowTipText("等待对方玩家选择");
            },
            (code, _) =>
            {
                if (code == "OBE-622") Util.ShowFlyText("所需能量不足!");
            });
    }

    public void ShowTipText(string tipText)
    {
        TipText.Value = tipText;
        TipText.Object.IsActive = true;
    }

    public void HideTipText() => TipText.Object.IsActive = false;

    /// <summary>Returns whether to open the instructions automatically. They open until the player has closed them once.</summary>
    public bool ShouldShowGuide() => ClientSettings.Preferences.Get(DuelGuideShowKey, 1) == 1;

    public void ShowGuidePanel()
    {
        GuidePanelGo.IsActive = true;
        GuideBtnGo.IsActive = false;
    }

    public void HideGuidePanel()
    {
        GuidePanelGo.IsActive = false;
        GuideBtnGo.IsActive = true;
        if (ShouldShowGuide()) ClientSettings.Preferences.Set(DuelGuideShowKey, 0);
    }

    public void StartSelectSkillCountdown()
    {
        (isInSkillSelect, selectSkillTimer) = (true, 0);
        ShowCountdown((int)selectSkillDuration);
    }

    private void UpdateSelectSkillCountdown()
    {
        if (!isInSkillSelect) return;
        if (GuidePanelGo.IsActive && readingTime > 0)
        {
            readingTime -= World.Time.Delta;
            return;
        }
        selectSkillTimer += World.Time.Delta;
        var left = (int)(selectSkillDuration - selectSkillTimer);
        if (left != lastShowCountdown) ShowCountdown(left);
        if (left >= 1) return;
        isInSkillSelect = false;
        defaultSkillItem.Toggle.IsOn = true;
        OnConfirmSkill();
    }

    private void ShowCountdown(int seconds)
    {
        lastShowCountdown = seconds;
        SelectSkillCountdownText.Value = seconds.ToString();
    }
}
