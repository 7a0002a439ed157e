namespace Client;

/// <summary>Stamps a page of the guide book before the player's eyes.</summary>
public sealed class UIParkGuideConcludeTip : Component
{
    private const int StampTime = 1000;
    private const int LiftTime = 1500;

    /// <summary>How often it looks whether there is room. Who has just answered a question may be about to ride.</summary>
    private const int LookTime = 300, PauseTime = 1200;

    public Text m_NameTxt;
    public SceneObject m_GoldenStampObj;
    public SceneObject m_SliverStampObj;
    public SceneObject m_EffectObj;
    public SceneObject m_SealObj;
    public SceneObject page;

    public static void OnOpenParkGuideTip(UIParkGuideTipData? tipData, int duration)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIParkGuideConcludeTip)?.Get<UIParkGuideConcludeTip>() is not { } tip) return;
        if (UIRoot.Existing?.m_Effect is not { } layer)
        {
            tip.Object.Destroy();
            return;
        }
        tip.Object.SetParent(layer);
        tip.SetData(tipData, duration);
    }

    /// <summary>
    /// Waits while a window is open or an earlier stamp stands before it: it would lie over them. After a ride there is time for it.
    /// </summary>
    public void SetData(UIParkGuideTipData? tipData, int duration) => SetData(tipData, duration, false);

    /// <summary>It makes way for a window that opens meanwhile.</summary>
    protected override void OnFrame() => page.IsActive = UIRoot.Front is null;

    private void SetData(UIParkGuideTipData? tipData, int duration, bool hasPaused)
    {
        Object.IsActive = false;
        if (UIRoot.Front is not null
            || ParkDataManager.Instance.IsOnRide
            || World.FindFirst<UIParkGuideConcludeTip>(inactiveToo: true) != this)
            this.After(LookTime, () => SetData(tipData, duration, false));
        else if (!hasPaused) this.After(PauseTime, () => SetData(tipData, duration, true));
        else Show(tipData, duration);
    }

    private void Show(UIParkGuideTipData? tipData, int duration)
    {
        Object.IsActive = true;
        if (tipData is not null)
        {
            m_NameTxt.Value = tipData.Titile;
            m_SealObj.IsActive = true;
            // Who earned the silver one on an earlier card still has it.
            m_SliverStampObj.IsActive = tipData is { IsGoldenStamp: true, IsSilverStamp: false };
            this.After(StampTime, () =>
            {
                m_GoldenStampObj.IsActive = tipData.IsGoldenStamp;
                m_SliverStampObj.IsActive |= tipData.IsSilverStamp;
                m_EffectObj.IsActive = true;
                SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/RomanticPark/Sound/Seal.mp3");
            });
            this.After(LiftTime, () => m_SealObj.IsActive = false);
        }
        this.After(duration, () => Object.Destroy());
    }

    public sealed class UIParkGuideTipData
    {
        public string Titile = "";
        public bool IsSilverStamp;
        public bool IsGoldenStamp;
    }
}
