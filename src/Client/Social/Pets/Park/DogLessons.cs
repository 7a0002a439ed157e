using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>What a dog has learned by its highest level of friendship.</summary>
internal static class DogLessons
{
    private const int All = 6;

    public static int CountAt(int maxRelationLevel) => Math.Clamp(maxRelationLevel / 2 + 1, 0, All);

    public static bool Knows(int maxRelationLevel, CommandType command) => (int)command <= CountAt(maxRelationLevel);
}
