namespace Client;

/// <summary>A service that needs frames: a component on an object of its own that survives scene loads.</summary>
public abstract class SingletonPersistent<T> : SingletonComponent<T> where T : SingletonPersistent<T>, new()
{
    public static T Instance
    {
        get
        {
            if (Held is { } held) return held;
            var found = World.Current.FindFirst<T>() ?? new SceneObject(typeof(T).Name).Add<T>();
            found.Object.SurvivesScenes = true;
            Held = found;
            return found;
        }
    }

    private protected override void OnHeld() => Object.SurvivesScenes = true;
}
