/*
 * Holds one breed's data, and DogID in TablePetTemplate refers to its ID.
 */
namespace Tables;

/// <summary>A breed of dog.</summary>
public sealed class TablePetShow
{
    public const string FILE_PATH = "PetShow";

    public int ID;
    [Asset] public string? ModelPath;
    [Asset] public string? Icon;
    public string? Variety;
}
