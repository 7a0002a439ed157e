namespace Client;

/// <summary>Downloads the guide book's pictures, and saves them as files.</summary>
public sealed partial class ParkDataManager
{
    private readonly Dictionary<string, Sprite> m_ParkGuideSpriteDic = [];
    private readonly Dictionary<string, Sprite> m_ParkGuideTaskSpriteDic = [];
    private readonly string m_SaveGuidePhotoPath = ClientSettings.Current.DataFolder + "/GuideClausePhoto/";
    private readonly string m_SaveGuideTaskPhotoPath = ClientSettings.Current.DataFolder + "/GuideTaskPhoto/";
    private bool m_IsInitGuide = true;

    /// <summary>Downloads the guide book's missing pictures. This happens once, when the contents of the book first arrive.</summary>
    public void JudgeLocalJudgeSprite()
    {
        if (!m_IsInitGuide) return;
        m_IsInitGuide = false;
        foreach (var clause in ParkGuideInfoList) LoadWebImage(clause.RemoteRes, m_SaveGuidePhotoPath);
        foreach (var task in ParkGuideTaskList) LoadWebImage(task.IconRes, m_SaveGuideTaskPhotoPath);
    }

    /// <summary>Downloads a picture and saves it as a file, unless the file already exists.</summary>
    public void LoadWebImage(string? url, string savePath)
    {
        if (url is null || !ShouldSavePicture(url)) return;
        var file = savePath + GetFileName(url);
        if (File.Exists(file)) return;
        AsyncTaskManager.Instance.LoadWebImage(url, sprite =>
        {
            if (sprite is null) return;
            try
            {
                Directory.CreateDirectory(savePath);
                Util.SaveSprite(sprite, file);
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                LogUtil.LogError($"The picture {file} can't be kept: {failure.Message}");
            }
        });
    }

    /// <summary>Passes a saved picture and its URL to the callback. The picture is null if it hasn't been saved.</summary>
    public void GetLocalGuideClauseSprite(string url, Action<Sprite?, string>? callBack, bool isPagePicture)
    {
        if (callBack is null) return;
        var known = isPagePicture ? m_ParkGuideSpriteDic : m_ParkGuideTaskSpriteDic;
        var name = GetFileName(url);
        if (known.TryGetValue(name, out var sprite) || !ShouldSavePicture(url))
        {
            callBack(sprite, url);
            return;
        }
        var file = (isPagePicture ? m_SaveGuidePhotoPath : m_SaveGuideTaskPhotoPath) + name;
        if (File.Exists(file) && Util.LoadTextureFormBytes(Util.ReadFileBytes(file)) is { } read) known[name] = sprite = read;
        callBack(sprite, url);
    }

    /// <summary>Returns whether to save a picture as a file. Pictures from the game itself or from a friend's park aren't saved.</summary>
    private static bool ShouldSavePicture(string url) =>
        !ParkConnection.IsRemotePark && url.Contains('/') && !url.StartsWith("Assets/", StringComparison.Ordinal);

    /// <summary>Returns the last part of a URL as a safe file name, so that the file can't end up in another folder.</summary>
    private static string GetFileName(string url)
    {
        var name = url[(url.LastIndexOf('/') + 1)..];
        foreach (var invalidChar in Path.GetInvalidFileNameChars()) name = name.Replace(invalidChar, '_');
        return name is "." or ".." ? "_" : name;
    }
}
