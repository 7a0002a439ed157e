/*
 * Writes bundles to a temporary file and reads them back through Bundle.Open, or through
 * Bundle.Map, which maps the file into memory. CreateBundle builds the bytes; the tests store them
 * in the shared file, whole or damaged, and look up content by path. xUnit creates a new instance
 * for each test case, so each has its own file, and Dispose deletes it.
 */
using System.Runtime.CompilerServices;
using System.Text;

namespace Engine.Tests;

public sealed class BundleTests : IDisposable
{
    private readonly string file = Path.GetTempFileName();

    public void Dispose() => File.Delete(file);

    [Fact]
    public void Bundle_is_the_same_when_its_files_are_given_in_another_order()
    {
        (string, byte[])[] files = [
            ("Assets/b/二.txt", Encoding.UTF8.GetBytes("two")), ("Assets/a.txt", Encoding.UTF8.GetBytes("one")), ("Assets/c", [])
        ];
        var bytes = CreateBundle(files);
        Assert.Equal(bytes, CreateBundle([.. files.Reverse()]));

        File.WriteAllBytes(file, bytes);
        foreach (var bundle in new[] { Bundle.Open(file), Bundle.Map(file) })
        {
            // The lookup ignores case: the stored path is Assets/b/二.txt.
            Assert.True(bundle.TryRead("assets/B/二.TXT", out var two));
            Assert.Equal("two", Encoding.UTF8.GetString(two.Span));
            Assert.False(bundle.TryRead("Assets/d", out _));
        }
    }

    [Fact]
    public void Bundle_file_is_unmapped_when_its_content_is_no_longer_used()
    {
        if (!OperatingSystem.IsLinux()) return;
        File.WriteAllBytes(file, CreateBundle([("Assets/one.txt", [1, 2, 3])]));
        Hold();
        Collect();
        Assert.DoesNotContain(file, File.ReadAllText("/proc/self/maps"));

        // Without inlining, no reference to the bundle lingers in the caller's stack frame, where
        // it could keep the mapping alive through the second Collect.
        [MethodImpl(MethodImplOptions.NoInlining)]
        void Hold()
        {
            Assert.True(Bundle.Map(file).TryRead("Assets/one.txt", out var held));
            // Here held is still in use, so the collection must not unmap the file under it.
            Collect();
            Assert.Equal([1, 2, 3], held.ToArray());
        }

        static void Collect()
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Damaged_bundle_does_not_crash_the_reader(bool isMapped)
    {
        var whole = CreateBundle([("Assets/one.txt", [1, 2, 3]), ("Assets/two.txt", [4, 5])]);
        for (var i = 0; i < whole.Length; i++)
        {
            Try(whole[..i]);
            foreach (byte bad in new byte[] { 0, 0x7F, 0xFF }) Try([.. whole[..i], bad, .. whole[(i + 1)..]]);
        }

        void Try(byte[] bytes)
        {
            File.WriteAllBytes(file, bytes);
            try
            {
                var bundle = isMapped ? Bundle.Map(file) : Bundle.Open(file);
                // ToArray reads all the content, so a bad offset or length shows up here even if
                // TryRead accepts it.
                foreach (var path in bundle.Paths)
                    if (bundle.TryRead(path, out var found)) found.ToArray();
            }
            catch (InvalidDataException)
            {
                // InvalidDataException is the only exception that a damaged bundle may cause.
            }
        }
    }

    private static byte[] CreateBundle((string, byte[])[] files)
    {
        using var stream = new MemoryStream();
        Bundle.Write(stream, files);
        return stream.ToArray();
    }
}
