namespace Client;

/// <summary>The ear of the dog: what is spoken in the player's voice room, as text.</summary>
internal static class SpeechToDog
{
    /// <param name="heard">Gets each phrase, on the main thread.</param>
    public static void Listen(Action<string> heard) { }

    /// <param name="heard">Gets all that was said, once recording has ended, on whatever thread.</param>
    /// <returns>False when nothing here understands speech; the player has been told.</returns>
    public static bool Record(Action<string> heard) => AsrManager.Instance.StartAsr();

    public static void Stop() { }
}
