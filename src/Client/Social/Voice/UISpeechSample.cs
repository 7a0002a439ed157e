/*
 * Starts speech recognition through AsrManager, with null for all three arguments.
 */
namespace Gallery;

public sealed class UISpeechSample : Sample
{
    public void Usual() => AsrManager.Instance.StartAsr(null, null, null);
}
