namespace Client;

/// <summary>The loudspeaker icon above a player on a stage. It shows whether that player can speak there.</summary>
public sealed partial class PlayerTip
{
    public SceneObject stageHornObj;
    public SceneObject stageHornWaves;

    /// <summary>Shows whether the player on the stage is speaking.</summary>
    public void VoiceInStage(bool isSpeaking) => stageHornWaves.IsActive = isSpeaking;

    /// <summary>Shows whether the player can speak on the stage.</summary>
    public void StageVoiceAvailable(bool isAvailable) => stageHornObj.IsActive = isAvailable;
}
