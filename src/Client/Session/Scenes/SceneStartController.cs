namespace Client;

/// <summary>The start scene. Nobody is called away from there.</summary>
[SceneController(SceneType.StartScene)]
public sealed class SceneStartController : SceneController
{
    public SceneStartController() : base(SceneType.StartScene) => GameManager.Instance.StopSceneInvitee = true;
}
