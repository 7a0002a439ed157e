/*
 * Opens the prop window without a target, then with player 4, after adding a crowd.
 */
namespace Gallery;

public sealed class ChoosePropsControllerSample : Sample
{
    public void ShowWithoutTarget()
    {
        Crowd.AddPlayers();
        ChoosePropsController.Open(0);
    }

    public void ShowWithTarget()
    {
        Crowd.AddPlayers();
        ChoosePropsController.Open(4);
    }
}
