/*
 * Moves its object in a straight line to an end point within one second, then runs a callback and
 * destroys itself. SetEndPos starts the flight, and OnFrame does nothing until a callback is
 * stored.
 */
namespace Client;

/// <summary>A magnifier that was found in the picture. It flies to the magnifier button.</summary>
public sealed class UISeekMagnifier : Component
{
    private const float FlightTime = 1;

    private Vector3 m_StartPos;
    private Vector3 m_EndPos;
    private double m_StartTime;
    private Action? m_CallBack;

    public void SetEndPos(Vector3 endPosition, Action onArrived) =>
        (m_StartPos, m_EndPos, m_StartTime, m_CallBack) = (Transform.Position, endPosition, World.Time.Now, onArrived);

    protected override void OnFrame()
    {
        if (m_CallBack is not { } arrived) return;
        var share = (float)(World.Time.Now - m_StartTime) / FlightTime;
        // A late frame may give a share of 1.02, which is clamped so that the flight ends exactly
        // at m_EndPos.
        Transform.Position = Vector3.Lerp(m_StartPos, m_EndPos, Math.Clamp(share, 0, 1));
        if (share < 1) return;
        m_CallBack = null;
        arrived();
        Object.Destroy();
    }
}
