namespace Client;

/// <summary>Keeps something of the screen over a thing of the scene.</summary>
internal static class PetBubble
{
    /// <summary>Above that the hint and the window's edge would hide it.</summary>
    private const float Highest = 0.82f;

    /// <returns>False when the thing lies behind the camera.</returns>
    public static bool Put(SceneObject bubble, Vector3 place, Camera? camera)
    {
        if (camera is null || !camera.IsInFront(place)) return false;
        var screen = camera.ToScreen(place);
        UIUtils.PutAt(bubble, bubble.World.Ui.ToWorld(new Vector2(screen.X, Math.Min(screen.Y, camera.ScreenSize.Y * Highest))));
        return true;
    }
}
