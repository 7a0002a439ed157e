namespace Tables;

/// <summary>The look of a dog's coat on its head, body and legs.</summary>
public sealed class TablePetMaterial
{
    public const string FILE_PATH = "PetMaterial";

    public int ID;
    [Asset] public string? HeadPath;
    [Asset] public string? BodyPath;
    [Asset] public string? LegPath;
}
