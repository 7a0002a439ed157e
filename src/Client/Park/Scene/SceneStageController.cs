namespace Client;

/// <summary>The stage and its guests.</summary>
[Controls(SceneType.StageScene)]
public sealed partial class SceneStageController() : SceneController(SceneType.StageScene);
