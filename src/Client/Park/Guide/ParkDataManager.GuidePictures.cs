namespace Client;

/// <summary>The pictures of the guide book, kept as files among the player's own.</summary>
public sealed partial class ParkDataManager
{
    private readonly Dictionary<string, Sprite> m_ParkGuideSpriteDic = [];
    private readonly Dictionary<string, Sprite> m_ParkGuideTaskSpriteDic = [];
    private readonly string m_SaveGuidePhotoPath = ClientSettings.Current.DataFolder + "/GuideClausePhoto/";
    private readonly string m_SaveGuideTaskPhotoPath = ClientSettings.Current.DataFolder + "/GuideTaskPhoto/";
    private bool m_IsInitGuide = true;

    /// <summary>Fetches the pictures that are not here yet; once, when the book is first known.</summary>
    public void JudgeLocalJudgeSprite()
    {
        if (!m_IsInitGuide) return;
        m_IsInitGuide = false;
        foreach (var clause in ParkGuideInfoList) LoadWebImage(clause.RemoteRes, m_SaveGuidePhotoPath);
        foreach (var task in ParkGuideTaskList) LoadWebImage(task.IconRes, m_SaveGuideTaskPhotoPath);
    }

    /// <summary>Keeps the picture at an address as a file, unless it is there.</summary>
    public void LoadWebImage(string? url, string savePath)
    {
        if (url is null || !IsKept(url)) return;
        var file = savePath + FileName(url);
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

    /// <summary>Gives a picture that was kept; none when it is not here. The address comes along, to tell late answers apart.</summary>
    public void GetLocalGuideClauseSprite(string url, Action<Sprite?, string>? callBack, bool isGuideCause)
    {
        if (callBack is null) return;
        var known = isGuideCause ? m_ParkGuideSpriteDic : m_ParkGuideTaskSpriteDic;
        var name = FileName(url);
        if (known.TryGetValue(name, out var sprite) || !IsKept(url))
        {
            callBack(sprite, url);
            return;
        }
        var file = (isGuideCause ? m_SaveGuidePhotoPath : m_SaveGuideTaskPhotoPath) + name;
        if (File.Exists(file) && Util.LoadTextureFormBytes(Util.ReadFileBytes(file)) is { } read) known[name] = sprite = read;
        callBack(sprite, url);
    }

    /// <summary>What comes with the game needs no file of its own, and what a friend's park sends gets none.</summary>
    private static bool IsKept(string url) =>
        !ParkConnection.IsVisit && url.Contains('/') && !url.StartsWith("Assets/", StringComparison.Ordinal);

    /// <summary>The last part of an address, as a name that stays within its folder.</summary>
    private static string FileName(string url)
    {
        var name = url[(url.LastIndexOf('/') + 1)..];
        foreach (var sign in Path.GetInvalidFileNameChars()) name = name.Replace(sign, '_');
        return name is "." or ".." ? "_" : name;
    }
}
