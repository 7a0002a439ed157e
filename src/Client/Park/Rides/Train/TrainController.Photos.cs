/*
 * Finds the cameras when the controller is created, and uses a selection of them during each ride.
 * PreparePhotos loads the mask with the riders' names, gives it a picture as large as the screen,
 * and selects the cameras listed in the ride's server data. The carriage gets TakePhoto as a
 * callback, which writes one PNG file per camera into trainPhotoDir, where
 * TrainPhotoViewController reads them. After the ride, the selection is cleared and the mask is
 * removed.
 */
using System.Globalization;
using SkiaSharp;

namespace Client;

/// <summary>
/// Takes photos of the player's train ride with cameras along the track. They can be viewed at the photo board afterwards.
/// </summary>
public sealed partial class TrainController
{
    private const string CamerasPath = "world/env/RomanticPark/CarriageCamera";
    private const string CameraName = "Camera";

    /// <summary>
    /// Cameras by zero-based index, which is the number in the object's name minus 1.
    /// </summary>
    private readonly Dictionary<int, Camera> AllPhotoCameras = [];
    /// <summary>
    /// The cameras for the current ride. While this is empty, TakePhoto does nothing.
    /// </summary>
    private readonly Dictionary<int, Camera> photoCameras = [];
    private PhotoMask? photoMask;

    public static string trainPhotoDir => Path.Combine(ClientSettings.Current.DataFolder, "trainPhoto");

    public static string name => SceneParkController.FacilityTypeToName(Type);

    /// <summary>Shows the photos of the last train ride when the player clicks the photo board.</summary>
    public void OnClickCarriagePhoto(SceneObject board) => UIManager.Instance.OpenPopWindow(UIDef.UITrainPhotoView, args: this);

    /// <summary>
    /// Replaces the previous selection. Null selects no cameras, and indexes without a living
    /// camera are skipped.
    /// </summary>
    public void FetchCameras(IReadOnlyCollection<int>? cameraIndexes)
    {
        photoCameras.Clear();
        foreach (var index in cameraIndexes ?? [])
        {
            if (!AllPhotoCameras.TryGetValue(index, out var camera) || !camera.IsAlive()) continue;
            photoCameras[index] = camera;
        }
    }

    public void TakePhoto(int cameraIndex)
    {
        if (!photoCameras.TryGetValue(cameraIndex, out var camera)
            || !camera.IsAlive()
            || !photoMask.IsAlive()
            || photoMask.uiCamera.Target is not { } picture)
            return;
        // The camera and the mask draw into the same picture, the mask second, so that the names
        // lie on top of the view.
        camera.Target = picture;
        camera.Draw();
        photoMask.uiCamera.Draw();
        Util.CaptureScreen(
            picture, new SKRectI(0, 0, picture.Width, picture.Height),
            Path.Combine(trainPhotoDir, (cameraIndex + 1).ToString() + ".png"));
        camera.Target = null;
    }

    /// <summary>Deletes the photos of the previous train ride.</summary>
    private static void EmptyPhotoFolder()
    {
        // A failure is only logged, so the ride goes on even if old photos remain.
        try
        {
            if (Directory.Exists(trainPhotoDir)) Directory.Delete(trainPhotoDir, true);
            Directory.CreateDirectory(trainPhotoDir);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The old pictures of the train can't be removed: {failure.Message}");
        }
    }

    private void FindPhotoCameras()
    {
        foreach (var camera in World.Current.Find(CamerasPath)?.GetAllBelow<Camera>(inactiveToo: true) ?? [])
        {
            // "Camera3" gives the ending "3" and is stored under index 2; its photo is later saved
            // as "3.png". A plain "Camera" has an empty ending and is skipped.
            var ending = camera.Object.Name.AsSpan(CameraName.Length);
            if (!int.TryParse(ending, NumberStyles.None, CultureInfo.InvariantCulture, out var number))
                continue;
            AllPhotoCameras[number - 1] = camera;
            camera.Object.IsActive = false;
        }
    }

    private void PreparePhotos(DynamicTrain ride)
    {
        photoMask = ResourceManager.Instance.LoadSceneObject("UI/Common/Prefabs/photo_mask")?.Get<PhotoMask>();
        if (photoMask is null) return;
        // A lone rider is always player 2, so only p2Name is filled in.
        if (ride.single) photoMask.ShowNames("", "", ride.p2Name);
        else photoMask.ShowNames(ride.p2Name, ride.p1Name, "&");
        var screen = World.Current.Surface.Size;
        photoMask.uiCamera.Target = new CameraPicture((int)screen.X, (int)screen.Y);
        FetchCameras(ride.trainProto?.Photos);
    }

    private void RemovePhotoMask()
    {
        if (photoMask.IsAlive())
        {
            // The picture was created in PreparePhotos, so it is released here together with the
            // mask.
            photoMask.uiCamera.Target?.Dispose();
            photoMask.Object.Destroy();
        }
        photoMask = null;
    }
}
