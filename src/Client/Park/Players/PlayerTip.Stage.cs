namespace Client;

/// <summary>The microphone icon above a player on the stage. It is visible while their microphone is on.</summary>
public sealed partial class PlayerTip
{
    public SceneObject stageHornObj;
    public SceneObject stageHornWaves;

    /// <summary>Shows whether the player on the stage is speaking.</summary>
    public void VoiceInStage(bool isSpeaking) => stageHornWaves.IsActive = isSpeaking;

    /// <summary>Shows whether the microphone of the player on the stage is on.</summary>
    public void StageVoiceAvailable(bool isAvailable) => stageHornObj.IsActive = isAvailable;
}
