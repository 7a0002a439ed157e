using System.Text;
using System.Threading.Channels;

namespace Engine;

/// <summary>
/// Writes to the console on another thread, and ignores errors. Otherwise, the game would stop while the player selects text in the
/// terminal, and end if the output goes to a full disk.
/// </summary>
public sealed class ConsoleWriter : TextWriter
{
    /// <summary>Number of texts that can wait to be written. Further ones are lost.</summary>
    private const int MaxWaiting = 1000;

    private static readonly TimeSpan MaxClosingTime = TimeSpan.FromSeconds(1);

    private readonly TextWriter console;
    private readonly Channel<string> waiting = Channel.CreateBounded<string>(MaxWaiting);
    private readonly Task writing;

    public ConsoleWriter(TextWriter console)
    {
        this.console = console;
        writing = Task.Run(WriteWaitingTexts);
    }

    public override Encoding Encoding => console.Encoding;

    public override void Write(char value) => Write($"{value}");

    public override void Write(string? value) => waiting.Writer.TryWrite(value ?? "");

    /// <summary>Writes the texts that are still waiting, unless this takes too long.</summary>
    protected override void Dispose(bool disposing)
    {
        waiting.Writer.TryComplete();
        writing.Wait(MaxClosingTime);
        base.Dispose(disposing);
    }

    private async Task WriteWaitingTexts()
    {
        await foreach (var text in waiting.Reader.ReadAllAsync().ConfigureAwait(false))
        {
            try
            {
                console.Write(text);
            }
            catch (IOException)
            {
                // There's no other place where the player could read it.
            }
        }
    }
}
