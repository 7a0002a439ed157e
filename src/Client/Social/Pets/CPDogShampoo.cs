namespace Client;

/// <summary>The foam on a dog in the bath, and the sparkles that appear when the dog is clean.</summary>
public sealed class CPDogShampoo : Component
{
    private const int m_WaitPlayTime = 6000;

    public SceneObject[] m_FoamTrans = [];

    private readonly Dictionary<int, SceneObject> m_ChildDic = [];
    private int m_WaitId = -1;
    private SceneObject? m_MagicdustObj;

    public SceneObject[] FoamTrans => m_FoamTrans;

    public int GetFoamTransCount() => m_FoamTrans.Length;

    public void AddChildEffect(int spotIndex)
    {
        if (m_ChildDic.ContainsKey(spotIndex) || spotIndex < 0 || spotIndex >= m_FoamTrans.Length) return;
        CancelSparkles();
        if (ResourceManager.Instance.LoadSceneObject(UIDef.EffectShampoo) is not { } foam) return;
        foam.SetParent(m_FoamTrans[spotIndex]);
        foam.Transform.ResetLocalTransform();
        m_ChildDic.Add(spotIndex, foam);
    }

    /// <summary>Lets the foam at one place on the dog fade out.</summary>
    public void RemoveChildEffect(int spotIndex)
    {
        if (!m_ChildDic.TryGetValue(spotIndex, out var foam)) return;
        foreach (var particles in foam.GetAllBelow<Particles>()) particles.IsLooping = false;
        // The foam's solid part can't fade, so hide it immediately.
        foam.Find("Blob")?.IsActive = false;
    }

    /// <param name="isCompleted">True to replace the foam with sparkles after a few seconds, because the dog is clean. False to remove the
    /// foam immediately.</param>
    public void RemoveAllChildEffect(bool isCompleted)
    {
        if (!isCompleted)
        {
            ClearEffect();
            return;
        }
        CancelSparkles();
        m_WaitId = this.RunAfter(m_WaitPlayTime, ShowSparkles);
    }

    public void ClearShampooEffect()
    {
        foreach (var foam in m_ChildDic.Values) Util.DestroySceneObject(foam);
        m_ChildDic.Clear();
    }

    public void ClearEffect()
    {
        ClearShampooEffect();
        Util.DestroySceneObject(m_MagicdustObj);
        m_MagicdustObj = null;
        CancelSparkles();
    }

    protected override void OnDestroy()
    {
        if (!TimerScheduler.CheckNull()) CancelSparkles();
    }

    private void ShowSparkles()
    {
        m_WaitId = -1;
        if (!IsAlive) return;
        m_MagicdustObj = ResourceManager.Instance.LoadSceneObject(UIDef.EffectMagicdustPet);
        if (m_MagicdustObj is { } sparkle && m_FoamTrans.Length > 0)
        {
            sparkle.SetParent(m_FoamTrans[0]);
            sparkle.Transform.ResetLocalTransform();
            sparkle.Transform.LocalPosition = new Vector3(-0.3f, 0.15f, 0);
        }
        ClearShampooEffect();
        Util.ShowFlyText("已经完全干净了！");
        EventDispatcher.Instance.DispatchEvent(EventType.ParkBathCleanUp);
    }

    private void CancelSparkles()
    {
        if (m_WaitId != -1) TimerScheduler.Instance.StopTimer(m_WaitId);
        m_WaitId = -1;
    }
}
