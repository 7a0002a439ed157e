using DefProto;

namespace Client;

/// <summary>A moving picture of a dog in a window. It shows a model that stands far away from the scene.</summary>
public sealed class DogPicture : Component
{
    private const float Distance = 1.9f;
    private const float Turned = 24;
    private static readonly Vector3 Studio = new(0, 700, 0);
    private static readonly Vector3 Middle = new(0, 0.31f, 0);

    public Picture picture;

    private SceneObject? model;
    private Camera? camera;
    private CameraPicture? target;

    /// <summary>Shows a sitting dog with the given look.</summary>
    public void Show(PetAspect? aspect)
    {
        Util.DestroySceneObject(model);
        model = CreateModel(aspect);
        if (model is not { } dog) return;
        dog.SetLayerRecursively(Layer.GetOrCreate("Portrait"));
        dog.Transform.LocalPosition = Studio;
        dog.Transform.LocalScale = Vector3.One;
        var light = World.Visuals.Sun is { } sun ? -sun.Transform.Forward : Vector3.UnitZ;
        var front = Angle.GetYaw(light);
        dog.Transform.LocalRotation = Angle.YawToRotation(front + Turned);
        TimerScheduler.Instance.CallInNextFrame(() =>
        {
            if (dog.IsAlive) dog.GetBelow<Animator>()?.SetTrigger("SitIdle");
        });
        if (World.Visuals.DrawCamera is null || camera is not null) return;
        camera = new SceneObject("dog camera").Add<Camera>();
        camera.IsMain = false;
        camera.HasSky = false;
        camera.Layers = Layer.GetOrCreate("Portrait");
        camera.FieldOfView = 26;
        camera.Transform.LocalRotation = Angle.ToRotation(8, front + 180, 0);
        camera.Transform.LocalPosition = Studio + Middle - camera.Transform.Forward * Distance;
        var size = Get<UIRect>()!.Size;
        target = new CameraPicture((int)size.X, (int)size.Y);
        camera.Target = picture.Source = target;
    }

    /// <summary>Creates a new model, because the copy of a walking dog would be stuck in the middle of a step.</summary>
    private static SceneObject? CreateModel(PetAspect? aspect)
    {
        if (aspect is null) return null;
        var dog = PetDog.CreateDog();
        dog.SetShowModel(aspect);
        dog.modelObj?.SetParent(null);
        dog.Object.Destroy();
        return dog.modelObj;
    }

    protected override void OnDestroy()
    {
        Util.DestroySceneObject(model);
        Util.DestroySceneObject(camera);
        target?.Dispose();
    }
}
