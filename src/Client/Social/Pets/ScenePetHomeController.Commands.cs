using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>Listens for what the player has taught the dog.</summary>
public sealed partial class ScenePetHomeController
{
    private Dictionary<string, CommandType>? heardCommands;

    public void StartLiseningCmd(Dictionary<string, CommandType> commands)
    {
        if (heardCommands is not null) return;
        heardCommands = commands;
        SpeechToDog.Listen(OnHeard);
    }

    public void StopLiseningCmd()
    {
        if (heardCommands is null) return;
        heardCommands = null;
        SpeechToDog.Stop();
    }

    /// <summary>Does what the player says, or what they have clicked instead.</summary>
    public static void Command(CommandType command)
    {
        GameService.Instance.TrainingCmd(command);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PET_ORDER, new Dictionary<string, string> { ["order_type"] = "voice_order", ["order_act"] = command.ToString() });
    }

    private void OnHeard(string? segment)
    {
        if (string.IsNullOrEmpty(segment) || heardCommands is not { } commands) return;
        foreach (var (phrase, command) in commands)
        {
            if (!segment.Contains(phrase, StringComparison.Ordinal)) continue;
            Command(command);
            return;
        }
    }
}
