namespace Tables;

/// <summary>The looks that a puppy of a certain breed can have.</summary>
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
