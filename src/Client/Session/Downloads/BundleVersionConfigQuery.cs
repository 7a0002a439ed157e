/*
 * Keeps the same entries in two forms: the list in Config, which is what SaveToCache writes, and a
 * dictionary for lookup by file name. The methods change both together, so an entry added straight
 * to the list wouldn't be found by name.
 */
using System.Text.Json;

namespace Client;

/// <summary>Finds and changes entries in a list of bundles.</summary>
public sealed class BundleVersionConfigQuery
{
    public BundleVersionConfigQuery(BundleVersionConfig config)
    {
        Config = config;
        // If a file name occurs twice, the dictionary keeps the last entry, while the list keeps
        // both.
        foreach (var info in config.FileInfoList) FileInfoDict[info.File] = info;
    }

    public BundleVersionConfig Config { get; }

    public Dictionary<string, BundleFileInfo> FileInfoDict { get; } = [];

    /// <summary>Replaces the entry with the same file name, or adds a new one to the end.</summary>
    public void UpdateFileInfo(BundleFileInfo info, bool saveToCache)
    {
        var index = Config.FileInfoList.FindIndex(known => known.File == info.File);
        if (index >= 0) Config.FileInfoList[index] = info;
        else Config.FileInfoList.Add(info);
        FileInfoDict[info.File] = info;
        if (saveToCache) SaveToCache();
    }

    public void UpdateFileInfoIfNotExists(BundleFileInfo info, bool saveToCache)
    {
        if (!FileInfoDict.ContainsKey(info.File)) UpdateFileInfo(info, saveToCache);
    }

    public void DelFileInfo(string file, bool saveToCache)
    {
        var index = Config.FileInfoList.FindIndex(known => known.File == file);
        if (index >= 0) Config.FileInfoList.RemoveAt(index);
        FileInfoDict.Remove(file);
        if (saveToCache) SaveToCache();
    }

    public void SaveToCache()
    {
        try
        {
            DownloadManager.SaveToCache(ResourceManager.VersionFile, JsonSerializer.SerializeToUtf8Bytes(Config, JsonFields.Options));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // The error ends here, so callers go on with the changed list in memory while the file
            // stays as it was.
            LogUtil.LogError($"The list of downloaded bundles can't be written: {failure.Message}");
        }
    }
}
