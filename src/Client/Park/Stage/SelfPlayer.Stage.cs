namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgBox? leaveChairQuestion;

    /// <summary>
    /// Asks players to confirm before they walk away from a chair at the stage. If two players are sitting on the same chair, one gets up.
    /// </summary>
    protected override void CheckInChairState()
    {
        if (!IsInChair) return;
        if (MustLeaveSharedChair()) LeaveChair();
        else if (!leaveChairQuestion.IsAlive() && (moveVector != default || IsFollowing())) AskToLeaveChair(PauseWalk());
    }

    private bool MustLeaveSharedChair() =>
        manager.OtherPlayers.Values.Any(other => other.playerData.uid < playerData.uid && SitInChair!.IsOccupiedBy(other));

    /// <summary>Asks whether the player wants to leave their chair at the stage.</summary>
    /// <param name="onLeft">Runs after the player has got up.</param>
    public void AskToLeaveChair(Action? onLeft = null)
    {
        leaveChairQuestion = UIManager.Instance.ShowMsgBox("是否要离开嘉宾席？", "是|否", answer =>
        {
            if (!IsAlive || answer is not 0 || !IsInChair) return;
            LeaveChair();
            onLeft?.Invoke();
        });
        AutoClose.When(leaveChairQuestion, () => !IsInChair);
    }

    private void LeaveChair()
    {
        StandUp();
        ForceSetPosition((Transform.Position + new Vector3(0, 0, 2)) with { Y = 0 });
        ForceSetRotation(0);
    }
}
