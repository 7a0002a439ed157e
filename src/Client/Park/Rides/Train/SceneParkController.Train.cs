/*
 * Passes the player's arrival at the train zone to TrainController.TakeTrain.
 */
namespace Client;

public sealed partial class SceneParkController
{
    [Zone("RomanticCarriage")]
    private void OnTrainReached(SelfPlayer selfPlayer, Collider wall) => trainController.TakeTrain(selfPlayer, wall);
}
