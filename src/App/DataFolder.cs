namespace App;

/// <summary>The player's own files, for one window at a time: two would throw each other out of the park.</summary>
internal sealed class DataFolder : IDisposable
{
    private readonly FileStream hold;

    /// <exception cref="InvalidOperationException">Another window uses the folder; the message is for the player.</exception>
    public DataFolder(string path)
    {
        Directory.CreateDirectory(path);
        var file = Path.Combine(path, "in-use");
        try
        {
            hold = new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException) when (File.Exists(file))
        {
            throw new InvalidOperationException($"游戏已经打开了（{path} 正在使用）。再开一个窗口请用 --data 另一个文件夹，例如：./play --data {path}-2");
        }
    }

    public void Dispose() => hold.Dispose();
}
