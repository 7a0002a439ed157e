namespace Client;

/// <summary>Briefly shows a guide book page when it gets a new stamp.</summary>
public sealed class UIParkGuideConcludeTip : Component
{
    private const int StampTime = 1000;
    private const int LiftTime = 1500;

    /// <summary>
    /// How often to check whether the stamp can be shown, in milliseconds. The last check waits longer, because a ride may begin right
    /// after a window closes.
    /// </summary>
    private const int CheckInterval = 300, LastCheckDelay = 1200;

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

    /// <summary>Shows the stamp as soon as no window, ride or earlier stamp is in the way.</summary>
    /// <param name="duration">Milliseconds for which the stamp is shown.</param>
    public void SetData(UIParkGuideTipData? tipData, int duration) => SetData(tipData, duration, false);

    /// <summary>Hides the stamp while a window is open.</summary>
    protected override void OnFrame() => page.IsActive = UIRoot.Front is null;

    private void SetData(UIParkGuideTipData? tipData, int duration, bool hasPaused)
    {
        Object.IsActive = false;
        if (UIRoot.Front is not null
            || ParkDataManager.Instance.IsOnRide
            || World.FindFirst<UIParkGuideConcludeTip>(inactiveToo: true) != this)
            this.RunAfter(CheckInterval, () => SetData(tipData, duration, false));
        else if (!hasPaused) this.RunAfter(LastCheckDelay, () => SetData(tipData, duration, true));
        else Show(tipData, duration);
    }

    private void Show(UIParkGuideTipData? tipData, int duration)
    {
        Object.IsActive = true;
        if (tipData is not null)
        {
            m_NameTxt.Value = tipData.Titile;
            m_SealObj.IsActive = true;
            // A silver stamp that the player already had is visible from the beginning.
            m_SliverStampObj.IsActive = tipData is { IsGoldenStamp: true, IsSilverStamp: false };
            this.RunAfter(StampTime, () =>
            {
                m_GoldenStampObj.IsActive = tipData.IsGoldenStamp;
                m_SliverStampObj.IsActive |= tipData.IsSilverStamp;
                m_EffectObj.IsActive = true;
                SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/RomanticPark/Sound/Seal.mp3");
            });
            this.RunAfter(LiftTime, () => m_SealObj.IsActive = false);
        }
        this.RunAfter(duration, () => Object.Destroy());
    }

    public sealed class UIParkGuideTipData
    {
        public string Titile = "";
        public bool IsSilverStamp;
        public bool IsGoldenStamp;
    }
}
