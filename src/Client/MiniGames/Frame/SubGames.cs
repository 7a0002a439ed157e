/*
 * Finds the mini-game classes by reflection when the map is first needed. CreateGame makes a new
 * instance on each call, or returns null for a game without a class.
 */
using System.Reflection;

namespace Client;

/// <summary>Creates the mini-games. They are the classes with a <see cref="MiniGameAttribute"/>.</summary>
public static class SubGames
{
    /// <summary>
    /// Each game may be marked on one class only, since ToDictionary throws on a duplicate key.
    /// </summary>
    private static readonly SortedDictionary<SubGameType, Type> types = new(
        (from type in typeof(SubGames).Assembly.GetTypes()
         let mark = type.GetCustomAttribute<MiniGameAttribute>()
         where mark is not null
         select (mark.Game, type)).ToDictionary(pair => pair.Game, pair => pair.type));

    public static IEnumerable<SubGameType> All => types.Keys;

    public static SubGameBase? CreateGame(SubGameType game) =>
        types.TryGetValue(game, out var type) ? (SubGameBase)Activator.CreateInstance(type)! : null;
}
