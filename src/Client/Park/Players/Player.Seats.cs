namespace Client;

/// <summary>Sitting down and getting up: the same on every bench, ride, board and boat.</summary>
public abstract partial class Player
{
    /// <summary>Sits down on something that carries the player. The server does not move them until they get up.</summary>
    public void SitDown(Transform seat, Posture posture = Posture.Sitting)
    {
        PauseSyncWithService();
        SetHangingPoint(seat);
        Take(posture);
    }

    /// <param name="exit">Where they stand then; without it, where they are.</param>
    public void GetUp(Vector3? exit = null)
    {
        ClearHangingPoint();
        if (exit is { } place) StandAt(place);
        ContinueSyncWithService();
        Take(Posture.Standing);
    }

    protected virtual void StandAt(Vector3 place) => setPosition(place);

    private void Take(Posture posture)
    {
        if (isSitDown || posture == Posture.Sitting) PlaySitDownAnimation(posture == Posture.Sitting);
        if (isRideHorse || posture == Posture.Riding) PlayRideAnimation(posture == Posture.Riding);
        if (m_IsLie || posture == Posture.Lying) PlayLieAnimation(posture == Posture.Lying);
    }
}
