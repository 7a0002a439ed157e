namespace Client;

/// <summary>All who have asked the player to come along, until one is answered.</summary>
public abstract class InvitationList<T> : UIPopWindow<T> where T : class
{
    public RowList list;

    private protected readonly List<T> invitations = [];

    /// <summary>Whoever has begun something else meanwhile wants to see that; nobody waits for an answer here any more.</summary>
    private protected abstract bool HasBegunElsewhere { get; }

    /// <summary>Refuses everybody.</summary>
    public override void OnBtnClose() => End(_ => true);

    protected override void OnFrame()
    {
        if (!m_IsClose && HasBegunElsewhere) OnBtnClose();
    }

    /// <summary>An answer may come in the same moment in which the invitation is taken back.</summary>
    internal bool IsOpen(T invitation) => invitations.Contains(invitation);

    private protected abstract void ShowAll();

    private protected abstract void Reject(T invitation);

    private protected void End(Func<T, bool> isRefused)
    {
        foreach (var other in invitations.Where(isRefused)) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>
    /// Takes out what doesn't stand any more. Nobody is refused here: that could meet the next invitation of the same friend.
    /// </summary>
    /// <returns>False when nothing of it was here.</returns>
    private protected bool TakeOut(Predicate<T> condition)
    {
        if (invitations.RemoveAll(condition) == 0) return false;
        if (invitations.Count == 0) Close();
        else ShowAll();
        return true;
    }
}
