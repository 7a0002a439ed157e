/*
 * Checks that BackupCopies restores the copy with the most content, as measured by the function
 * passed to it, and leaves no unfinished copy behind.
 */
namespace Engine.Tests;

public class BackupCopiesTests
{
    [Fact]
    public void Backup_is_not_replaced_by_one_with_less_content()
    {
        var folder = Directory.CreateTempSubdirectory();
        var file = Path.Combine(folder.FullName, "save");
        var copies = new BackupCopies(file, path => File.ReadAllText(path).Length);
        foreach (var text in new[] { "two", "one more", "few", "few", "few", "few" })
        {
            File.WriteAllText(file, text);
            copies.UpdateCopies(copy => File.Copy(file, copy));
            // Ageing the copies by four days makes each round look like a later save. By the end,
            // four rounds have saved the shorter "few" (3), yet "one more" (8) must survive.
            foreach (var copy in folder.GetFiles("*.copy*")) copy.LastWriteTime -= TimeSpan.FromDays(4);
        }
        File.Delete(file);
        // This file remains if the game is killed. It must not change the restored backup.
        File.WriteAllText(file + "-wal", "news");
        Assert.True(copies.RestoreIfDamaged(out var backupTime));
        Assert.False(File.Exists(file + "-wal"));
        Assert.NotNull(backupTime);
        Assert.Equal("one more", File.ReadAllText(file));
        folder.Delete(recursive: true);
    }

    [Fact]
    public void Incomplete_backup_is_removed_when_the_disk_is_full()
    {
        var folder = Directory.CreateTempSubdirectory();
        new BackupCopies(Path.Combine(folder.FullName, "save"), _ => 1).UpdateCopies(copy =>
        {
            // The callback leaves a partial file before it fails; UpdateCopies must catch the
            // IOException and delete that file.
            File.WriteAllText(copy, "half");
            throw new IOException();
        });
        Assert.Empty(folder.GetFiles());
        folder.Delete(recursive: true);
    }
}
