namespace Client;

/// <summary>A window that lists all open invitations of one kind, for example to rides. The player can accept one of them.</summary>
public abstract class InvitationList<T> : UIPopWindow<T> where T : class
{
    public RowList list;

    private protected readonly List<T> invitations = [];

    /// <summary>
    /// Whether the player has started something else, such as a ride. The window then declines all invitations and closes.
    /// </summary>
    private protected abstract bool IsPlayerBusy { get; }

    /// <summary>Closing the window declines all invitations.</summary>
    public override void OnBtnClose() => End(_ => true);

    protected override void OnFrame()
    {
        if (!m_IsClose && IsPlayerBusy) OnBtnClose();
    }

    /// <summary>Returns whether an invitation can still be accepted.</summary>
    internal bool IsInvitationOpen(T invitation) => invitations.Contains(invitation);

    private protected abstract void ShowInvitations();

    private protected abstract void Reject(T invitation);

    private protected void End(Func<T, bool> shouldDecline)
    {
        foreach (var other in invitations.Where(shouldDecline)) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>
    /// Removes invitations without declining them, because declining could also end a newer one from the same player. Returns whether any
    /// were removed.
    /// </summary>
    private protected bool RemoveInvitations(Predicate<T> condition)
    {
        if (invitations.RemoveAll(condition) == 0) return false;
        if (invitations.Count == 0) Close();
        else ShowInvitations();
        return true;
    }
}
