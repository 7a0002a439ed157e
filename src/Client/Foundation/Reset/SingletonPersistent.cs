namespace Client;

/// <summary>A service that is updated in every frame. Its object survives when another scene is loaded.</summary>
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
