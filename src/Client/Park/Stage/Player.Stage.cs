/*
 * Links player and chair in both directions: SitDown sets SitInChair and SitDownPlayer, and
 * StandUp clears them.
 */
namespace Client;

/// <summary>Lets players sit on the chairs beside the stage.</summary>
public abstract partial class Player
{
    public GuestChair? SitInChair { get; private set; }

    public bool IsInChair => SitInChair is not null;

    public void SitDown(GuestChair chair)
    {
        SitInChair = chair;
        chair.SitDownPlayer = this;
        if (isSelf) GameManager.Instance.BeginTask(chair);
        PlaySitDownAnimation(true);
    }

    public void StandUp()
    {
        // Must run before SitInChair is cleared, because the task is ended with the same chair
        // that began it.
        if (isSelf && SitInChair is { } chair) GameManager.Instance.EndTask(chair);
        SitInChair?.SitDownPlayer = null;
        SitInChair = null;
        PlaySitDownAnimation(false);
    }
}
