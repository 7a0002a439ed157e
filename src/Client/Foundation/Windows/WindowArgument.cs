namespace Client;

/// <summary>Converts the argument that a window is opened with.</summary>
internal static class WindowArgument
{
    /// <summary>
    /// Returns the argument with the type that the window expects. If it has another type, logs an error and returns null.
    /// </summary>
    public static T? Convert<T>(UIBase window, object? arg)
    {
        if (arg is T fits) return fits;
        if (arg is not null) LogUtil.LogError($"{window.GetType().Name} opens with {typeof(T).Name}, not with {arg.GetType().Name}.");
        return default;
    }
}
