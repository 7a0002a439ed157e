using App;

namespace Server.Tests;

public class DataFolderTests
{
    [Fact]
    public async Task New_game_waits_for_the_data_folder_only_while_the_last_game_is_closing()
    {
        var path = Directory.CreateTempSubdirectory().FullName;
        var last = new DataFolder(path);
        var next = Task.Run(() => new DataFolder(path));
        await Task.Delay(500);
        last.Dispose();
        using (await next) Assert.Equal($"{path}-2", Assert.Throws<FolderInUseException>(() => new DataFolder(path)).UnusedFolder);
        foreach (var folder in new[] { path, $"{path}-2" }) Directory.Delete(folder, recursive: true);
    }
}
