using DefProto;

namespace Client;

/// <summary>Moves a swing while someone is sitting on it. The movement is the same on all clients.</summary>
public sealed class ParkSwingAnimator : Component
{
    public Animator m_Animator;

    private float m_StartTime = 1.66667f;
    private float m_SwingTime = 3.33333f;
    private bool m_CanStop;
    private bool m_IsPlaying;
    private SceneObject? m_SwingColider;

    public bool IsPlaying => m_IsPlaying;

    public void SetServerTime(BenchState? state)
    {
        if (state is null) return;
        // Let an empty swing finish its animation before it stops.
        m_CanStop = state.PlayerId.Count == 0;
        SetColiderState(!m_CanStop);
        if (m_CanStop || m_IsPlaying) return;
        var elapsed = (TimeUtil.GetServerTimeStampToMilliseconds() - state.BeginTimestamp) / 1000f;
        if (elapsed >= m_StartTime) SetSwingAnimation((elapsed - m_StartTime) / m_SwingTime % 1);
        else if (elapsed >= 0) SetStartAnimation(elapsed / m_StartTime);
        // The start may be in the future if the client's clock differs from the server's.
        else SetStartAnimation(0);
        m_IsPlaying = true;
    }

    public void SetStartAnimation(float progress) => Play("Start", progress);

    public void SetSwingAnimation(float progress) => Play("Swing", progress);

    public void SetColiderState(bool isShown) => m_SwingColider?.IsActive = isShown;

    public void AnimationStartEvent() { }

    public void AnimationStopEvent()
    {
        if (!m_CanStop) return;
        m_IsPlaying = false;
        m_Animator.Enabled = false;
    }

    protected override void OnStart()
    {
        if (m_Animator.GetClipLength("Start") is > 0 and var start) m_StartTime = start;
        if (m_Animator.GetClipLength("Swing") is > 0 and var swing) m_SwingTime = swing;
        m_SwingColider = Object.Parent?.Find("SwingColider");
        SetColiderState(false);
    }

    private void Play(string animationState, float progress)
    {
        m_Animator.Enabled = true;
        m_Animator.Play(animationState, 0, progress);
    }
}
