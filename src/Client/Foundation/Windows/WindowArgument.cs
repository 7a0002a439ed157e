namespace Client;

/// <summary>What a window opens with, told by whoever opens it.</summary>
internal static class WindowArgument
{
    /// <summary>The argument as the window wants it; none, and a word to those who build the game, when it is something else.</summary>
    public static T? Of<T>(UIBase window, object? arg)
    {
        if (arg is T fits) return fits;
        if (arg is not null) LogUtil.LogError($"{window.GetType().Name} opens with {typeof(T).Name}, not with {arg.GetType().Name}.");
        return default;
    }
}
