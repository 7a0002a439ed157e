namespace Client;

/// <summary>A component that exists at most once in a scene and goes with it.</summary>
public abstract class SingletonOnce<T> : SingletonComponent<T> where T : SingletonOnce<T>
{
    /// <summary>The scene's component, or none. It is never made here.</summary>
    public static T? Instance => Held;
}
