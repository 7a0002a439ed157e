namespace Client;

/// <summary>A component that exists at most once, and is destroyed with its scene.</summary>
public abstract class SingletonOnce<T> : SingletonComponent<T> where T : SingletonOnce<T>
{
    /// <summary>The scene's component, or null. It is never created automatically.</summary>
    public static T? Instance => Held;
}
