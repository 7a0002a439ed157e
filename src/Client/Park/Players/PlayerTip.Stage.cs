namespace Client;

/// <summary>The horn of those who stand on a stage.</summary>
public sealed partial class PlayerTip
{
    public SceneObject stageHornObj;
    public SceneObject stageHornWaves;

    /// <summary>Shows that they speak.</summary>
    public void VoiceInStage(bool speaks) => stageHornWaves.IsActive = speaks;

    /// <summary>Shows that they could.</summary>
    public void StageVoiceAvailable(bool isAvailable) => stageHornObj.IsActive = isAvailable;
}
