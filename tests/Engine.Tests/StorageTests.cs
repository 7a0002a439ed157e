namespace Engine.Tests;

public sealed class StorageTests
{
    [Fact]
    public void Settings_that_another_program_reads_just_now_are_not_lost()
    {
        var file = Path.Combine(Directory.CreateTempSubdirectory().FullName, "preferences.json");
        var log = new Log();
        new Preferences(file, log).Set("name", "阿星");
        var reader = new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        // Use a separate thread, because all threads of the pool may be busy with other tests.
        var end = new Thread(() =>
        {
            Thread.Sleep(200);
            reader.Dispose();
        });
        end.Start();
        Assert.Equal("阿星", new Preferences(file, log).Get("name"));
        end.Join();
    }
}
