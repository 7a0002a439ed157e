using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>What the dog listens for. Nothing here can tell speech, so phrases are clicked.</summary>
public sealed partial class ScenePetHomeController
{
    private Dictionary<string, CommandType>? heardCommands;

    /// <summary>Has the dog obey some phrases. While it listens already, nothing changes.</summary>
    public void StartLiseningCmd(Dictionary<string, CommandType> commands) => heardCommands ??= commands;

    public void StopLiseningCmd() => heardCommands = null;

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
