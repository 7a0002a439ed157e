/*
 * Checks that opening a data folder in use waits for its release, here after half a second, but
 * gives up with an exception naming an unused folder if nobody lets go.
 */
using App;

namespace Server.Tests;

public class DataFolderTests
{
    [Fact]
    public async Task Game_waits_only_a_few_seconds_for_a_data_folder_that_is_in_use()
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
