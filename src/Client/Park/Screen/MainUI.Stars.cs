namespace Client;

/// <summary>Shows small stars that fly to a point on the screen, such as the couple's lucky bag.</summary>
public sealed partial class MainUI
{
    private const float FlightTime = 0.8f;
    private const float StarPause = 0.01f;

    /// <summary>Lets a few stars fly to a point on the screen.</summary>
    /// <param name="target">The point, in the coordinates of the effects layer.</param>
    /// <param name="callback">Runs when the last star has arrived.</param>
    public void PlayFlyEffect(Vector2 target, Action? callback)
    {
        const string star = "Assets/Art_Demo/Environment/Parkour/Effects/StarEffect.prefab";
        var random = World.Random;
        var delay = 0f;
        for (var i = random.Next(5, 8); i > 0; i--)
        {
            if (ResourceManager.Instance.LoadSceneObject(star)?.Get<UIProgressEffectItem>() is not { } item)
            {
                callback?.Invoke();
                return;
            }
            item.Object.SetParent(UIRoot.Instance.m_Effect);
            item.MoveToTarget(new Vector2(random.Next(-100, 101), random.Next(-40, 41)), target, FlightTime, delay);
            delay += StarPause;
        }
        if (callback is not null) this.RunAfter((int)MathF.Round((delay + FlightTime) * 1000), callback);
    }
}
