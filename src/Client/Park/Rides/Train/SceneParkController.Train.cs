namespace Client;

public sealed partial class SceneParkController
{
    [Zone("RomanticCarriage")]
    private void OnTrainWall(SelfPlayer selfPlayer, Collider wall) => trainController.TakeTrain(selfPlayer, wall);
}
