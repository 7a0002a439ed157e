namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgBox? leaveChairQuestion;

    /// <summary>Who wants to walk away from a guest's chair is asked first.</summary>
    protected override void CheckInChairState()
    {
        if (IsInChair && !leaveChairQuestion.IsAlive() && (moveVector != default || IsFollowing())) AskToLeaveChair(TakeWay());
    }

    /// <param name="then">What the player gets up for.</param>
    public void AskToLeaveChair(Action? then = null)
    {
        leaveChairQuestion = UIManager.Instance.ShowMsgBox("是否要离开嘉宾席？", "是|否", answer =>
        {
            if (!IsAlive || answer is not 0 || !IsInChair) return;
            StandUp();
            ForceSetPosition((Transform.Position + new Vector3(0, 0, 2)) with { Y = 0 });
            ForceSetRotation(0);
            jumpFlag = false;
            _verticalVelocity = -4;
            then?.Invoke();
        });
        QuestionEnd.When(leaveChairQuestion, () => !IsInChair);
    }
}
