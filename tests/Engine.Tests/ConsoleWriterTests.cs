using System.Text;

namespace Engine.Tests;

public class ConsoleWriterTests
{
    [Fact]
    public void Message_is_written_to_the_console()
    {
        using var console = new StringWriter();
        new ConsoleWriter(console).WriteLine("Error: 1");
        Assert.Equal("Error: 1" + Environment.NewLine, console.ToString());
    }

    [Fact]
    public void Message_is_ignored_when_the_output_goes_to_a_full_disk() => new ConsoleWriter(new FullDisk()).WriteLine("Error: 1");

    private sealed class FullDisk : TextWriter
    {
        public override Encoding Encoding => Encoding.UTF8;

        public override void Write(char value) => throw new IOException();
    }
}
