using System.Collections.Concurrent;
using Platform;
using Whisper.net;

namespace Speech;

/// <summary>Recognises spoken Chinese on the player's own computer. It needs a model file, which must be downloaded first.</summary>
/// <param name="folder">The folder with the models.</param>
/// <param name="device">The microphone, or null if there is none. It isn't needed if the game provides the sound.</param>
public sealed class SpeechRecogniser(string folder, IVoiceDevice? device) : IRealtimeAsr, IDisposable
{
    private const string ModelName = "ggml-small-q5_1.bin";

    /// <summary>The websites from which the model can be downloaded. The second one can also be reached from mainland China.</summary>
    private static readonly string[] Hosts = ["huggingface.co", "hf-mirror.com"];
    private static readonly TimeSpan ExitTimeout = TimeSpan.FromSeconds(3);

    private readonly Lock modelLock = new();
    private readonly ConcurrentDictionary<(string File, long Length, DateTime Written), bool> checkedFiles = [];
    private volatile bool isUnusable;
    private LoadedSpeechModel? loadedModel;
    private Recognition? currentRecognition;
    private Microphone? microphone;
    private int recognitionCount;

    public AsrState State => isUnusable ? AsrState.Unusable : FindModel() is null ? AsrState.NoModel : AsrState.Ready;

    /// <summary>The recommended model. Smaller ones misunderstand too many short commands.</summary>
    public AsrModel Model { get; } = new(
        Array.ConvertAll(Hosts, host => $"https://{host}/ggerganov/whisper.cpp/resolve/main/{ModelName}"), 181,
        "6fe57ddcfdd1c6b07cdcc73aaf620810ce5fc771", Path.Combine(folder, ModelName));

    public IReadOnlyCollection<string> Phrases { get; set; } = [];

    public void InitAsr(string secretId, string secretKey, string token) => Task.Run(() =>
    {
        try
        {
            WhisperFactory.GetRuntimeInfo();
            // Check the model file now, on another thread. Otherwise, the check would delay a frame of the game later.
            FindModel();
        }
        catch (Exception failure)
        {
            MarkUnusable(failure);
        }
    });

    public int StartAudioRecognize(IAsrCallBack listener, IPcmAudioDataSource? source)
    {
        CancelAudioRecognize();
        if (source is null && device is not null) source = microphone = new Microphone(device);
        var expected = Phrases;
        if (source is not null) currentRecognition = new Recognition(listener, source, phrase => RecognisePhrase(phrase, expected));
        return ++recognitionCount;
    }

    public void StopAudioRecognize()
    {
        CloseMicrophone();
        Interlocked.Exchange(ref currentRecognition, null)?.Finish();
    }

    public void CancelAudioRecognize()
    {
        CloseMicrophone();
        Interlocked.Exchange(ref currentRecognition, null)?.Cancel();
    }

    public void DestroyAsr()
    {
        CancelAudioRecognize();
        Task.Run(() =>
        {
            lock (modelLock) UnloadModel();
        });
    }

    /// <summary>
    /// Stops the recognition and unloads the model. Call this before the program ends, because the model must not be running then.
    /// </summary>
    public void Dispose()
    {
        CancelAudioRecognize();
        if (!modelLock.TryEnter(ExitTimeout)) return;
        isUnusable = true;
        UnloadModel();
        modelLock.Exit();
    }

    private void CloseMicrophone() => Interlocked.Exchange(ref microphone, null)?.Dispose();

    private void UnloadModel()
    {
        loadedModel?.Dispose();
        loadedModel = null;
    }

    private string RecognisePhrase(float[] phrase, IReadOnlyCollection<string> expectedPhrases)
    {
        lock (modelLock)
        {
            if (isUnusable || FindModel() is not { } model) return "";
            try
            {
                return (loadedModel ??= new LoadedSpeechModel(model.FullName)).Recognise(phrase, expectedPhrases);
            }
            catch (WhisperModelLoadException)
            {
                Console.Error.WriteLine($"{model} is no speech model that can be used.");
                checkedFiles[GetFileKey(model)] = false;
                UnloadModel();
            }
            catch (Exception failure)
            {
                MarkUnusable(failure);
            }
            return "";
        }
    }

    private void MarkUnusable(Exception failure)
    {
        isUnusable = true;
        Console.Error.WriteLine($"Speech can't be understood here: {failure.Message}");
    }

    /// <summary>
    /// Returns the recommended model if it is available, otherwise the largest one in the folder. Returns null if there is none.
    /// </summary>
    private FileInfo? FindModel()
    {
        var files = new DirectoryInfo(folder);
        if (!files.Exists) return null;
        return files.EnumerateFiles("*.bin")
            .OrderByDescending(file => file.Name == ModelName).ThenByDescending(file => file.Length)
            .FirstOrDefault(file => checkedFiles.GetOrAdd(GetFileKey(file), _ => ModelFile.IsComplete(file.FullName)));
    }

    private static (string File, long Length, DateTime Written) GetFileKey(FileInfo file) =>
        (file.FullName, file.Length, file.LastWriteTimeUtc);
}
