/*
 * Describes one action as plain data, which other pet tables refer to by its ID.
 */
namespace Tables;

/// <summary>An action that a couple's dog can perform.</summary>
public sealed class TablePetActions
{
    public const string FILE_PATH = "PetActions";

    public int ID;
    public int ActionType;
    /// <summary>
    /// Intervals in TablePetConfig are in seconds, so 1500 here equals 1.5 there.
    /// </summary>
    public int Duration; // Milliseconds.
    public int Priority;
    /// <summary>
    /// Refers to another row of this same table.
    /// </summary>
    [RowOf<TablePetActions>] public int FailedAction;
    public int EndType;
    public int ParamType;
    public int AddFeed;
    public int AddRelationDaily;
    [Asset] public string? ResourcePath;
    public int DestinationType;
    public string? TriggerName;
    public bool SpecialCamera;
    public int TriggerType;
    public int AnimTime; // Milliseconds.
    public bool CloseEye;
    [Asset] public string? AudioPath;
    public bool ContinuePlay;
}
