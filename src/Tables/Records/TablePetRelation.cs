namespace Tables;

/// <summary>
/// What a dog does, depending on how well it knows its owners. Most lists contain pairs of [action, weight]. Actions with higher weights
/// are more likely.
/// </summary>
public sealed class TablePetRelation
{
    public const string FILE_PATH = "PetRelation";

    public int ID;
    public int Relation;
    public float RelationValue; // Points that the dog needs for this row.
    [RowOf<TablePetActions>] public int[][]? NormalEnter;
    [RowOf<TablePetActions>] public int[][]? NormalIdle;
    [RowOf<TablePetActions>] public int[][]? NormalCall;
    [RowOf<TablePetActions>] public int[][]? InteractiveIdle;
    [RowOf<TablePetActions>] public int[][]? InteractiveBall;
    [RowOf<TablePetTraining>] public string[][]? Command; // [command, percentage chance that the dog obeys].
    [RowOf<TablePetActions>] public int[][]? StrokeHead;
    [RowOf<TablePetActions>] public int[][]? StrokeJaw;
    [RowOf<TablePetActions>] public int[][]? StrokeBackLeft;
    [RowOf<TablePetActions>] public int[][]? StrokeBackRight;
    [RowOf<TablePetActions>] public int[][]? StrokeHead2;
    [RowOf<TablePetActions>] public int[][]? StrokeBelly;
}
