/*
 * Items join at the end; a queue takes them from the front and a stack from the end. Adding to a
 * null list does nothing, but reading from a null or empty one throws an exception.
 */
namespace Client;

/// <summary>Extension methods for using a list as a queue or a stack.</summary>
public static class ListExtension
{
    public static void Enqueue<T>(this List<T>? list, T item) => list?.Add(item);

    public static T Dequeue<T>(this List<T>? list)
    {
        // Peeking first rejects null and empty lists, so the removal below is valid.
        var first = list.QueuePeek();
        list!.RemoveAt(0);
        return first;
    }

    public static T QueuePeek<T>(this List<T>? list) =>
        list is { Count: > 0 } ? list[0] : throw new InvalidOperationException("The Queue is empty.");

    public static void Push<T>(this List<T>? list, T item) => list?.Add(item);

    public static T Pop<T>(this List<T>? list)
    {
        var last = list.StackPeek();
        list!.RemoveAt(list.Count - 1);
        return last;
    }

    public static T StackPeek<T>(this List<T>? list) =>
        list is { Count: > 0 } ? list[^1] : throw new InvalidOperationException("The Stack is empty.");
}
