namespace Client;

/// <summary>Places buttons and symbols on the screen above things in the scene, such as dogs.</summary>
internal static class PetBubble
{
    /// <summary>The highest position of a symbol, as a share of the screen's height.</summary>
    private const float Highest = 0.82f;

    /// <summary>Moves a button or a symbol above a position in the scene. Returns false if the position is behind the camera.</summary>
    public static bool TryMoveAbove(SceneObject bubble, Vector3 scenePosition, Camera? camera)
    {
        if (camera is null || !camera.IsPointInFront(scenePosition)) return false;
        var screen = camera.ToScreen(scenePosition);
        UIUtils.MoveToUiPosition(bubble, bubble.World.Ui.ToWorld(new Vector2(screen.X, Math.Min(screen.Y, camera.ScreenSize.Y * Highest))));
        return true;
    }
}
