namespace Client;

/// <summary>A window that lists all open invitations of one kind, for example to rides. The player can accept one of them.</summary>
public abstract class InvitationList<T> : UIPopWindow<T> where T : class
{
    public RowList list;

    private protected readonly List<T> invitations = [];

    /// <summary>
    /// Whether the player has begun something else, for example a ride. The window then closes, and declines all invitations.
    /// </summary>
    private protected abstract bool HasBegunElsewhere { get; }

    /// <summary>Closing the window declines all invitations.</summary>
    public override void OnBtnClose() => End(_ => true);

    protected override void OnFrame()
    {
        if (!m_IsClose && HasBegunElsewhere) OnBtnClose();
    }

    /// <summary>Returns whether an invitation is still open. It may be withdrawn just as the player accepts it.</summary>
    internal bool IsOpen(T invitation) => invitations.Contains(invitation);

    private protected abstract void ShowInvitations();

    private protected abstract void Reject(T invitation);

    private protected void End(Func<T, bool> isDeclined)
    {
        foreach (var other in invitations.Where(isDeclined)) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>
    /// Removes invitations that are no longer valid. They aren't declined, because that could affect a newer invitation from the same
    /// player.
    /// </summary>
    /// <returns>Whether there were any.</returns>
    private protected bool RemoveInvitations(Predicate<T> condition)
    {
        if (invitations.RemoveAll(condition) == 0) return false;
        if (invitations.Count == 0) Close();
        else ShowInvitations();
        return true;
    }
}
