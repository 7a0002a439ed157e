namespace Tables;

/// <summary>The pictures of a dog's coat, for its head, body and legs.</summary>
public sealed class TablePetMaterial
{
    public const string FILE_PATH = "PetMaterial";

    public int ID;
    [Asset] public string? HeadPath;
    [Asset] public string? BodyPath;
    [Asset] public string? LegPath;
}
