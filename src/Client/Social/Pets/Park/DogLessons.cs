using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>Calculates which commands a dog has learned, from the highest level of friendship that it has reached.</summary>
internal static class DogLessons
{
    private const int All = 6;

    public static int GetLearnedCommandCount(int highestFriendshipLevel) => Math.Clamp(highestFriendshipLevel / 2 + 1, 0, All);

    public static bool HasLearnedCommand(int highestFriendshipLevel, CommandType command) =>
        (int)command <= GetLearnedCommandCount(highestFriendshipLevel);
}
