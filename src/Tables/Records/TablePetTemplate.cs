namespace Tables;

/// <summary>How a puppy of a breed may look.</summary>
public sealed class TablePetTemplate
{
    public const string FILE_PATH = "PetTemplate";

    public int ID;
    [RowOf<TablePetShow>] public int DogID;
    public int BlendShapeCount;
    public int TattooCount;
    public int[]? Tattoo1Index;
    public int[]? Tattoo2Index;
    public int[]? Tattoo3Index;
}
