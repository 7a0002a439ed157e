namespace Client;

/// <summary>Keeps something of the screen over a thing of the scene.</summary>
internal static class PetBubble
{
    /// <returns>False when the thing lies behind the camera.</returns>
    public static bool Put(SceneObject bubble, Vector3 place, Camera? camera)
    {
        if (camera is null || !camera.IsInFront(place)) return false;
        var screen = camera.ToScreen(place);
        UIUtils.PutAt(bubble, bubble.World.Ui.ToWorld(new Vector2(screen.X, screen.Y)));
        return true;
    }
}
