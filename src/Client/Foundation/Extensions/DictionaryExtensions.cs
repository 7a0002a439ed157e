/*
 * Searches by value go through all entries from the back in the worst case, and compare with the
 * default equality of the value type.
 */
namespace Client;

/// <summary>Finds and removes dictionary entries by their value, starting with the newest entry.</summary>
public static class DictionaryExtensions
{
    public static void AddOrModify<K, V>(this IDictionary<K, V> map, K key, V value) => map[key] = value;

    /// <summary>
    /// Returns the default key if nothing matches, for example 0 for int keys, which looks the same
    /// as a real key 0.
    /// </summary>
    public static K? FindKeyByValue<K, V>(this IDictionary<K, V> map, V value) =>
        map.Reverse().FirstOrDefault(pair => EqualityComparer<V>.Default.Equals(pair.Value, value)).Key;

    public static bool RemoveByValue<K, V>(this IDictionary<K, V> map, V value)
    {
        foreach (var (key, held) in map.Reverse())
            if (EqualityComparer<V>.Default.Equals(held, value)) return map.Remove(key);
        return false;
    }

    public static void RemoveAll<T>(this LinkedList<T> list, Func<T, bool> condition)
    {
        // The next node is read before the removal, because a removed node loses its links.
        for (var node = list.First; node is not null;)
        {
            var next = node.Next;
            if (condition(node.Value)) list.Remove(node);
            node = next;
        }
    }
}
