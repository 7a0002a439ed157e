using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>What the dog listens for. Where nothing understands speech, phrases are clicked.</summary>
public sealed partial class ScenePetHomeController
{
    private Dictionary<string, CommandType>? heardCommands;

    /// <summary>Has the dog obey some phrases. While it listens already, nothing changes.</summary>
    public void StartLiseningCmd(Dictionary<string, CommandType> commands)
    {
        if (heardCommands is not null) return;
        heardCommands = commands;
        ClientSettings.Current.Speech?.Phrases = [.. commands.Keys];
        AsrManager.Instance.StartAsr(null, Hear, null, true, true, false);
    }

    public void StopLiseningCmd()
    {
        if (heardCommands is null) return;
        heardCommands = null;
        // A new phrase must not be taken for an old one.
        ClientSettings.Current.Speech?.Phrases = [];
        AsrManager.Instance.StopAsr();
    }

    /// <summary>Does what the first phrase asks for that is found in what was said.</summary>
    public void Hear(string? said)
    {
        if (string.IsNullOrEmpty(said) || heardCommands is not { } commands) return;
        foreach (var (phrase, command) in commands)
        {
            if (!said.Contains(phrase, StringComparison.Ordinal)) continue;
            GameService.Instance.TrainingCmd(command);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_PET_ORDER, ("order_type", "voice_order"), ("order_act", command));
            return;
        }
    }
}
