namespace Client;

/// <summary>What stands in the middle of a puzzle hall, live: whoever fetches things from their pile has it behind their back.</summary>
public sealed class EliminateRowPicture : Component
{
    /// <summary>Of what stands in the row: whatever flies there or lies near would look in at the edges.</summary>
    public const string Layer = "EliminateRow";

    private const float Pitch = 42;
    private const float Distance = 12;

    /// <summary>From the middle of the row to beyond its last place.</summary>
    private const float HalfWidth = 4.2f;
    private const int LastPlace = 6;

    /// <summary>Half as high as things are.</summary>
    private static readonly Vector3 Lift = new(0, 0.36f, 0);

    private Camera? camera;
    private CameraPicture? target;

    protected override void OnFrame()
    {
        if (camera is null && World.Visuals.Drawer is not null && EliminateMiddlePos.Instance is { } row)
            Begin(row.GetMiddlePos(0), row.GetMiddlePos(LastPlace));
    }

    protected override void OnDisable()
    {
        Util.DestroySceneObject(camera);
        target?.Dispose();
        (camera, target) = (null, null);
    }

    private void Begin(Vector3 first, Vector3 last)
    {
        var picture = Get<Picture>()!;
        var size = picture.Rect.Size;
        camera = new SceneObject(nameof(EliminateRowPicture)).Add<Camera>();
        camera.IsMain = camera.HasSky = false;
        camera.Layers = LayerMask.Of(Layer);
        camera.HalfHeight = HalfWidth * size.Y / size.X;
        camera.Transform.Rotation = Angle.ToRotation(Pitch, Angle.YawOf(Vector3.Cross(last - first, Vector3.UnitY)), 0);
        camera.Transform.Position = (first + last) / 2 + Lift - camera.Transform.Forward * Distance;
        camera.Target = picture.Source = target = new CameraPicture((int)size.X, (int)size.Y);
    }
}
