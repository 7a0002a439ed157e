namespace Client;

/// <summary>Shows a live picture of the row of thrown items, because players can't see the row from their pile.</summary>
public sealed class EliminateRowPicture : Component
{
    /// <summary>The layer for items in the row. The camera shows only this layer, so that other items don't get into the picture.</summary>
    public const string Layer = "EliminateRow";

    private const float Pitch = 42;
    private const float Distance = 12;

    /// <summary>Half the width of the picture, in units of the scene.</summary>
    private const float HalfWidth = 4.2f;
    private const int LastPlace = 6;

    /// <summary>Half the height of an item, so that the camera points at its centre.</summary>
    private static readonly Vector3 ItemCentre = new(0, 0.36f, 0);

    private Camera? camera;
    private CameraPicture? target;

    protected override void OnFrame()
    {
        if (camera is null && World.Visuals.DrawCamera is not null && EliminateMiddlePos.Instance is { } row)
            Begin(row.GetMiddlePos(0), row.GetMiddlePos(LastPlace));
    }

    protected override void OnDisable()
    {
        Util.DestroySceneObject(camera);
        target?.Dispose();
        (camera, target) = (null, null);
    }

    private void Begin(Vector3 rowStart, Vector3 rowEnd)
    {
        var picture = Get<Picture>()!;
        var size = picture.Rect.Size;
        camera = new SceneObject(nameof(EliminateRowPicture)).Add<Camera>();
        camera.IsMain = camera.HasSky = false;
        camera.Layers = LayerMask.FromNames(Layer);
        camera.HalfHeight = HalfWidth * size.Y / size.X;
        camera.Transform.Rotation = Angle.ToRotation(Pitch, Angle.GetYaw(Vector3.Cross(rowEnd - rowStart, Vector3.UnitY)), 0);
        camera.Transform.Position = (rowStart + rowEnd) / 2 + ItemCentre - camera.Transform.Forward * Distance;
        camera.Target = picture.Source = target = new CameraPicture((int)size.X, (int)size.Y);
    }
}
