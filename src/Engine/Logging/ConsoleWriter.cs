using System.Text;

namespace Engine;

/// <summary>
/// Writes to the console, and ignores errors. Otherwise, a message could end the game if the output goes to a full disk or a closed
/// terminal.
/// </summary>
public sealed class ConsoleWriter(TextWriter console) : TextWriter
{
    public override Encoding Encoding => console.Encoding;

    public override void Write(char value) => Write($"{value}");

    public override void Write(string? value)
    {
        try
        {
            console.Write(value);
        }
        catch (IOException)
        {
            // There's no other place where the player could read it.
        }
    }
}
