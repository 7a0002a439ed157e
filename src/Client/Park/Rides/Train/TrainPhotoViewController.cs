/*
 * Lists up to four photo files on opening, then loads them one by one in OnFrame. An index means
 * the same photo in imgPaths, textures and images, so the list must keep its order once loading
 * has begun. Clicking a loaded photo enlarges it and remembers its index, which OnClickViewSave
 * uses to save the file.
 */
namespace Client;

/// <summary>A window with the photos of the last train ride. The player can save them.</summary>
public sealed class TrainPhotoViewController : UIPopWindow
{
    private const int MaxPictures = 4;

    public Image[] images = [];
    public SceneObject nothing;
    public SceneObject view;
    public Image viewImg;
    public Button? viewSaveBtn;
    public Button? viewCloseBtn;
    public Text title;

    private readonly Sprite?[] textures = new Sprite?[MaxPictures];
    private List<string> imgPaths = [];
    /// <summary>
    /// The enlarged photo, or -1 while none is open.
    /// </summary>
    private int currentImgIndex = -1;
    /// <summary>
    /// Counts the files tried so far, including unreadable ones. Loading is finished when it equals
    /// the number of paths.
    /// </summary>
    private int readCount;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        view.IsActive = false;
        title.Value = TrainController.name + "照片查看";
        // Without the folder the list stays empty, and the notice for no photos is shown.
        if (Directory.Exists(TrainController.trainPhotoDir))
            imgPaths = [.. Directory.EnumerateFiles(TrainController.trainPhotoDir, "*", SearchOption.AllDirectories)];
        // A longer ride is cut to four random photos. Sorting comes afterwards, as a random choice
        // has no useful order; it compares text, so "10.png" comes before "2.png".
        if (imgPaths.Count > MaxPictures) imgPaths = Util.GetRandomElements(imgPaths, MaxPictures);
        imgPaths.Sort(StringComparer.Ordinal);
        nothing.IsActive = imgPaths.Count == 0;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_picture"));
    }

    public void OnClickPicture(int photoIndex)
    {
        // A photo that isn't loaded yet, or couldn't be read, has no texture and can't be opened.
        if (textures[photoIndex] is not { } picture) return;
        currentImgIndex = photoIndex;
        viewImg.Sprite = picture;
        view.IsActive = true;
    }

    public void OnClickViewClose()
    {
        view.IsActive = false;
        // Makes OnClickViewSave do nothing until another photo is opened.
        currentImgIndex = -1;
    }

    public void OnClickViewSave()
    {
        if (currentImgIndex >= 0) Util.SavePhoto(imgPaths[currentImgIndex], this);
    }

    /// <summary>Loads one photo per frame, and skips photos that can't be read.</summary>
    protected override void OnFrame()
    {
        if (readCount == imgPaths.Count) return;
        // The counter moves on before loading, so an unreadable file is passed over instead of
        // being tried again in each frame. Its slot stays empty.
        var index = readCount++;
        if (LoadPicture(imgPaths[index]) is not { } picture) return;
        textures[index] = picture;
        images[index].Sprite = picture;
        images[index].Object.IsActive = true;
    }

    /// <summary>
    /// Returns null if the file can't be read, so that one bad file doesn't stop the others from
    /// loading.
    /// </summary>
    private static Sprite? LoadPicture(string path)
    {
        try
        {
            return Util.LoadTextureFormBytes(Util.ReadFileBytes(path));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
