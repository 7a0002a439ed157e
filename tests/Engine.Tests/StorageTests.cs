namespace Engine.Tests;

public sealed class StorageTests
{
    [Fact]
    public async Task Settings_that_another_program_reads_just_now_are_not_lost()
    {
        var file = Path.Combine(Directory.CreateTempSubdirectory().FullName, "preferences.json");
        var log = new Log();
        new Preferences(file, log).Set("name", "阿星");
        var reader = new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        var end = Task.Delay(200).ContinueWith(_ => reader.Dispose());
        Assert.Equal("阿星", new Preferences(file, log).Get("name"));
        await end;
    }
}
