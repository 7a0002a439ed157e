/*
 * Matches another player's sitting state to the chair from FindChairOf, standing them up before
 * they change chairs.
 */
namespace Client;

public sealed partial class OtherPlayer
{
    protected override void CheckInChairState()
    {
        var chair = SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.FindChairOf(this);
        if (chair == SitInChair) return;
        if (IsInChair) StandUp();
        if (chair is not null) SitDown(chair);
    }
}
