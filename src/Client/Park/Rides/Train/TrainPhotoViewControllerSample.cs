/*
 * Shows the train photo window with zero, three or four pictures in its folder. The public methods
 * go through Open, which loads the tables and refills the photo folder before it opens the window.
 */
namespace Gallery;

public sealed class TrainPhotoViewControllerSample : Sample
{
    public override double SecondsUntilPicture => 1;

    public void ShowNoPhotos() => Open(0);

    public void ShowPhotos() => Open(3);

    public void ShowEnlargedPhoto()
    {
        Open(4);
        // The click comes 700 ms later, when the window's controller can be found, and before the
        // picture at one second.
        TimerScheduler.Instance.DelayCall(700, () => World.Current.FindFirst<TrainPhotoViewController>()!.OnClickPicture(1));
    }

    private static void Open(int photoCount)
    {
        TableManager.Instance.LoadTables();
        if (Directory.Exists(TrainController.trainPhotoDir)) Directory.Delete(TrainController.trainPhotoDir, true);
        Directory.CreateDirectory(TrainController.trainPhotoDir);
        for (var i = 0; i < photoCount; i++)
            Util.SaveSprite(Util.GetHeadPic(300001 + i)!, Path.Combine(TrainController.trainPhotoDir, $"{i + 1}.png"));
        UIManager.Instance.OpenPopWindow(UIDef.UITrainPhotoView);
    }
}
