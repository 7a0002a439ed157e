namespace Client;

public sealed partial class SelfPlayer
{
    private bool isLeaveChairUiOn;

    /// <summary>Who wants to walk away from a guest's chair is asked first.</summary>
    protected override void CheckInChairState()
    {
        if (!IsInChair || isLeaveChairUiOn || moveVector == default) return;
        isLeaveChairUiOn = true;
        UIManager.Instance.ShowMsgBox("是否要离开嘉宾席？", "是|否", answer =>
        {
            isLeaveChairUiOn = false;
            if (!IsAlive || answer is not 0 || !IsInChair) return;
            StandUp();
            ForceSetPosition((Transform.Position + new Vector3(0, 0, 2)) with { Y = 0 });
            ForceSetRotation(0);
            jumpFlag = false;
            _verticalVelocity = -4;
            UnFreeze();
        });
    }
}
