/*
 * Checks that ConsoleWriter keeps messages in order and that WriteLine neither fails nor waits
 * when the console behind it does.
 */
using System.Text;

namespace Engine.Tests;

public class ConsoleWriterTests
{
    [Fact]
    public void Messages_are_written_to_the_console_in_order()
    {
        using var console = new StringWriter();
        // Disposing the writer must write out waiting messages before the text is compared.
        using (var writer = new ConsoleWriter(console))
            foreach (var number in new[] { 1, 2 }) writer.WriteLine($"Error: {number}");
        Assert.Equal($"Error: 1{Environment.NewLine}Error: 2{Environment.NewLine}", console.ToString());
    }

    [Fact]
    public void Message_is_ignored_when_the_output_goes_to_a_full_disk()
    {
        using var writer = new ConsoleWriter(new TestConsole(() => throw new IOException()));
        writer.WriteLine("Error: 1");
    }

    /// <summary>A terminal pauses while the player selects text in it.</summary>
    [Fact]
    public void Message_does_not_wait_for_a_paused_terminal()
    {
        using var pause = new ManualResetEventSlim();
        using var writer = new ConsoleWriter(new TestConsole(pause.Wait));
        for (var i = 0; i < 5000; i++) writer.WriteLine("Error: 1");
        // If WriteLine waited for the console, the loop would never get here to end the pause.
        pause.Set();
    }

    private sealed class TestConsole(Action write) : TextWriter
    {
        public override Encoding Encoding => Encoding.UTF8;

        /// <summary>
        /// TextWriter's other overloads end up here by default, so write runs for each character.
        /// </summary>
        public override void Write(char value) => write();
    }
}
