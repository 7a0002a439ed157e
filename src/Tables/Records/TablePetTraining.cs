namespace Tables;

/// <summary>A command that a dog can learn.</summary>
public sealed class TablePetTraining
{
    public const string FILE_PATH = "PetTraining";

    public int ID;
    public int RelationLevel;
    [RowOf<TablePetActions>] public int ActionID;
    [Asset] public string? Icon;
}
