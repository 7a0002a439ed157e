/*
 * Answers questions about commands from TrainingData, which maps a player's id to that player's
 * phrases by command number. The phrase lookups go through GetCommandPhrases, so a player without
 * phrases gives null, an empty dictionary or CtIdle instead of an error. Whether a command is
 * learned depends on the dog's highest relation level and the training table.
 */
using DefProto;
using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>The dog's commands, and the phrases that its owners have chosen for them.</summary>
public sealed partial class PetDataManager
{
    /// <summary>
    /// The index is the command's number, so the order must follow CommandType.
    /// </summary>
    private static readonly string[] CommandNames = ["", "呼唤", "坐下", "转圈", "握手", "倒立", "翻跟头"];

    public IDictionary<long, SCPetHouseInfoPush.Types.TrainingMap>? TrainingData { get; private set; }

    public static string GetCommandName(CommandType command) => (int)command < CommandNames.Length ? CommandNames[(int)command] : "";

    public bool IsUnlockCommand(CommandType command) =>
        PetDogData is { } dog
            && TableManager.Instance.GetPetTrainingByID((int)command) is { } row
            && dog.MaxRelationLevel >= row.RelationLevel;

    public string? GetInputPetCommand(long playerId, CommandType command) => GetCommandPhrases(playerId)?.GetValueOrDefault((int)command);

    public bool HasInputPetCommand(long playerId, CommandType command) => !string.IsNullOrEmpty(GetInputPetCommand(playerId, command));

    /// <summary>Returns the player's phrases for the commands that the dog has learned.</summary>
    public Dictionary<string, CommandType> GetUnlockInputPetCommands()
    {
        var phrases = new Dictionary<string, CommandType>();
        // If two learned commands share a phrase, TryAdd keeps the first one and ignores the
        // second.
        foreach (var (command, phrase) in GetCommandPhrases(DataManager.Instance.uid) ?? [])
            if (phrase.Length > 0 && IsUnlockCommand((CommandType)command)) phrases.TryAdd(phrase, (CommandType)command);
        return phrases;
    }

    public CommandType GetCommandByKeyword(long playerId, string keyword)
    {
        // This doesn't check whether the dog has learned the command.
        foreach (var (command, phrase) in GetCommandPhrases(playerId) ?? [])
            if (phrase == keyword) return (CommandType)command;
        return CommandType.CtIdle;
    }

    public string GetCurrentTrainingName() => GetCommandName(CurrentCommandType);

    /// <summary>
    /// An empty map also counts as no data, so callers only have to handle null.
    /// </summary>
    private Google.Protobuf.Collections.MapField<int, string>? GetCommandPhrases(long playerId) =>
        TrainingData is { } all && all.TryGetValue(playerId, out var map) && map.Data.Count > 0 ? map.Data : null;
}
