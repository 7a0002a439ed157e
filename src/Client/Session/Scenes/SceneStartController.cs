namespace Client;

/// <summary>Controls the start scene, where the player can't receive invitations to other scenes.</summary>
[SceneController(SceneType.StartScene)]
public sealed class SceneStartController : SceneController
{
    public SceneStartController() : base(SceneType.StartScene) => GameManager.Instance.StopSceneInvitee = true;
}
