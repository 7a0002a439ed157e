using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>Listens to what players say to the dog. Without a microphone, players can click the phrases.</summary>
public sealed partial class ScenePetHomeController
{
    private Dictionary<string, CommandType>? heardCommands;

    /// <summary>Starts to listen for phrases that are commands to the dog. Does nothing if it is already listening.</summary>
    public void StartLiseningCmd(Dictionary<string, CommandType> commands)
    {
        if (heardCommands is not null) return;
        heardCommands = commands;
        ClientSettings.Current.Speech?.Phrases = [.. commands.Keys];
        AsrManager.Instance.StartAsr(null, ObeyPhrase, null, true, true, false);
    }

    public void StopLiseningCmd()
    {
        if (heardCommands is null) return;
        heardCommands = null;
        // Remove the old phrases, because the speech recognition could mistake new words for them.
        ClientSettings.Current.Speech?.Phrases = [];
        AsrManager.Instance.StopAsr();
    }

    /// <summary>Carries out the first command whose phrase occurs in what the player has said.</summary>
    public void ObeyPhrase(string? spokenText)
    {
        if (string.IsNullOrEmpty(spokenText) || heardCommands is not { } commands) return;
        foreach (var (phrase, command) in commands)
        {
            if (!spokenText.Contains(phrase, StringComparison.Ordinal)) continue;
            GameService.Instance.TrainingCmd(command);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_PET_ORDER, ("order_type", "voice_order"), ("order_act", command));
            return;
        }
    }
}
