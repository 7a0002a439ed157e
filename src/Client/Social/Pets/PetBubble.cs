namespace Client;

/// <summary>Places buttons and symbols on the screen above things in the scene, such as dogs.</summary>
internal static class PetBubble
{
    /// <summary>The highest position of a symbol, as a share of the screen's height, so that nothing hides it.</summary>
    private const float Highest = 0.82f;

    /// <returns>False if the position is behind the camera, so that nothing can be shown there.</returns>
    public static bool MoveAbove(SceneObject bubble, Vector3 position, Camera? camera)
    {
        if (camera is null || !camera.IsInFront(position)) return false;
        var screen = camera.ToScreen(position);
        UIUtils.MoveTo(bubble, bubble.World.Ui.ToWorld(new Vector2(screen.X, Math.Min(screen.Y, camera.ScreenSize.Y * Highest))));
        return true;
    }
}
