namespace Tables;

/// <summary>A coat, from head to paw.</summary>
public sealed class TablePetMaterial
{
    public const string FILE_PATH = "PetMaterial";

    public int ID;
    [Asset] public string? HeadPath;
    [Asset] public string? BodyPath;
    [Asset] public string? LegPath;
}
