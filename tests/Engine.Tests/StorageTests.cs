namespace Engine.Tests;

public sealed class StorageTests
{
    [Fact]
    public void Settings_are_loaded_even_when_another_program_briefly_locks_the_file()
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

    /// <summary>Otherwise, the same version of the game would seem to have different content on a Mac.</summary>
    [Fact]
    public void Hidden_files_are_not_part_of_the_game()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        File.WriteAllText(Path.Combine(folder, "window.xml"), "<node/>");
        var hidden = Path.Combine(folder, ".DS_Store");
        File.WriteAllText(hidden, "icons");
        if (OperatingSystem.IsWindows()) File.SetAttributes(hidden, FileAttributes.Hidden);
        Assert.Equal(["Assets/window"], new FolderSource(folder).Paths);
    }
}
