using App;

namespace Server.Tests;

public class DataFolderTests
{
    [Fact]
    public async Task Game_waits_for_the_last_one_to_close_but_not_for_one_that_is_being_played()
    {
        var path = Directory.CreateTempSubdirectory().FullName;
        var last = new DataFolder(path);
        var next = Task.Run(() => new DataFolder(path));
        await Task.Delay(500);
        last.Dispose();
        using (await next) Assert.Equal($"{path}-2", Assert.Throws<FolderInUseException>(() => new DataFolder(path)).Free);
        foreach (var folder in new[] { path, $"{path}-2" }) Directory.Delete(folder, recursive: true);
    }
}
