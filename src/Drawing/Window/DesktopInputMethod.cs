using SDL;
using Tmds.DBus.Protocol;

namespace Drawing;

/// <summary>
/// Connects the game to the input method of a Linux desktop, over the desktop's message bus. Unlike SDL's own connection, it still works
/// after the input method has restarted.
/// </summary>
internal sealed class DesktopInputMethod : IDisposable
{
    /// <summary>How long a frame waits for the input method's answer to a key press.</summary>
    private static readonly TimeSpan AnswerTimeout = TimeSpan.FromSeconds(1);

    private readonly DBusConnection bus;
    private readonly Action<string, bool> onText;
    private readonly Action<KeyStroke> onUnusedKey;

    /// <summary>One input context for each supported input method, or null if that input method isn't running.</summary>
    private readonly Context?[] contexts;
    private Context? activeContext;
    private SDL_Rect place;
    private Task<bool> answer = Task.FromResult(false);

    /// <param name="dialects">The supported input methods. The first one that is running is used.</param>
    /// <param name="onText">Receives text, and whether it is finished. It can be called on any thread.</param>
    /// <param name="onUnusedKey">Receives keys that the input method gives back, because it doesn't use them.</param>
    public DesktopInputMethod(string bus, InputMethodDialect[] dialects, Action<string, bool> onText, Action<KeyStroke> onUnusedKey)
    {
        this.bus = new DBusConnection(bus);
        (this.onText, this.onUnusedKey) = (onText, onUnusedKey);
        contexts = new Context?[dialects.Length];
        _ = Task.Run(() => Run(dialects));
    }

    /// <summary>Must be called every frame, with the caret's position on the screen, or null while the player isn't typing.</summary>
    public void Update(SDL_Rect? caret)
    {
        var newContext = caret is null ? null : Array.Find(contexts, static context => context is not null);
        if (newContext != activeContext)
        {
            if (activeContext is not null)
            {
                DiscardUnfinishedText();
                SendCall(activeContext, new("FocusOut"));
            }
            if (newContext is not null) SendCall(newContext, new("FocusIn"));
            (activeContext, place) = (newContext, default);
        }
        if (newContext is null || caret!.Value.Equals(place)) return;
        place = caret.Value;
        SendCall(newContext, newContext.Dialect.Place(place));
    }

    /// <summary>Discards text that is still being composed.</summary>
    public void DiscardUnfinishedText()
    {
        if (activeContext is not null) SendCall(activeContext, new("Reset"));
    }

    /// <summary>Passes a key to the input method. Returns whether the input method uses it.</summary>
    public bool TryHandleKey(KeyStroke stroke)
    {
        if (activeContext is not { } context) return false;
        var isLate = !answer.IsCompleted;
        var asked = SendKey(context, stroke);
        // Let the game handle released keys too. Otherwise, a key that was pressed before the player began to type would stay pressed.
        if (!stroke.IsDown) return false;
        answer = asked;
        // Don't wait if the input method is slow, for example while it loads its dictionary. Keys that it doesn't use are handled later.
        if (!isLate && asked.Wait(AnswerTimeout)) return asked.Result;
        _ = ReturnKeyIfUnused(asked, stroke);
        return true;
    }

    public void Dispose()
    {
        if (activeContext is not null)
        {
            Update(null);
            // Wait until the bus has delivered all messages. Otherwise, the input method's list of characters could stay on the screen.
            Task.WaitAny([bus.ListServicesAsync()], AnswerTimeout);
        }
        bus.Dispose();
    }

    /// <summary>Connects to all supported input methods, and reconnects whenever one of them restarts.</summary>
    private async Task Run(InputMethodDialect[] dialects)
    {
        try
        {
            await bus.ConnectAsync();
            await Task.WhenAll(dialects.Select(WatchInputMethod));
        }
        catch (DBusExceptionBase)
        {
            // Ignore the error. The player can still type without the input method.
        }
    }

    private async Task WatchInputMethod(InputMethodDialect dialect, int dialectIndex)
    {
        using var services = await bus.WatchNameOwnerAsync(dialect.Service);
        // Send a message to the service that connects programs to the input method. The bus doesn't start the service until it receives
        // one.
        if ((await bus.ListServicesAsync()).Contains(dialect.Method))
            bus.TrySendMessage(CreateMessage(dialect.Service, "/", "org.freedesktop.DBus.Peer", new("Ping"), MessageFlags.NoReplyExpected));
        while (true)
        {
            var owner = await services.WaitForOwnerAsync(default);
            var end = new TaskCompletionSource();
            using var _ = services.GetOwnerChangedCancellationToken(owner).Register(end.SetResult);
            await UseInputMethodUntilItEnds(dialect, dialectIndex, NameOwnerWatcher.GetOwnerBusName(owner), end.Task);
        }
    }

    private async Task UseInputMethodUntilItEnds(InputMethodDialect dialect, int dialectIndex, string owner, Task end)
    {
        Context? context = null;
        try
        {
            var (path, maker) = dialect.ContextFactory;
            var contextPath = await bus.CallMethodAsync(
                CreateMessage(owner, path, maker, dialect.CreateContext), static (answer, _) =>
                    answer.GetBodyReader().ReadObjectPathAsString(), null);
            context = new Context(dialect, owner, contextPath);
            using var listening = await bus.AddMatchAsync(
                new MatchRule { Type = MessageType.Signal, Sender = owner, Path = contextPath, Interface = dialect.Interface },
                (signal, _) => dialect.ReadSignal(signal),
                OnSignal, false, ObserverFlags.None, null);
            SendCall(context, dialect.SetCapabilities);
            contexts[dialectIndex] = context;
            await end;
        }
        catch (DBusErrorReplyException)
        {
            // The input method is about to end, or isn't ready yet. Wait before the next attempt.
            await Task.WhenAny(end, Task.Delay(1000));
        }
        if (context is not null) Finish(context);
        contexts[dialectIndex] = null;

        void OnSignal(Notification<(string? Done, string? Composed)> news)
        {
            if (news.Value.Done is { } text) onText(text, true);
            if (news.Value.Composed is { } now) onText(context.Composed = now, false);
        }
    }

    /// <summary>Adds unfinished text to the text field when the input method stops.</summary>
    private void Finish(Context context)
    {
        if (Interlocked.Exchange(ref context.Composed, "") is { Length: > 0 } unfinishedText) onText(unfinishedText, true);
    }

    private async Task ReturnKeyIfUnused(Task<bool> isUsed, KeyStroke stroke)
    {
        if (!await isUsed.ConfigureAwait(false)) onUnusedKey(stroke);
    }

    private async Task<bool> SendKey(Context context, KeyStroke stroke)
    {
        try
        {
            var message = CreateMessage(context.Owner, context.Path, context.Dialect.Interface, context.Dialect.Press(stroke));
            return await bus.CallMethodAsync(message, static (answer, _) => answer.GetBodyReader().ReadBool(), null).ConfigureAwait(false);
        }
        catch (DBusExceptionBase)
        {
            Finish(context);
            return false;
        }
    }

    private void SendCall(Context context, InputMethodDialect.Call call) =>
        bus.TrySendMessage(CreateMessage(context.Owner, context.Path, context.Dialect.Interface, call, MessageFlags.NoReplyExpected));

    private MessageBuffer CreateMessage(
        string owner, string path, string interfaceName, InputMethodDialect.Call call, MessageFlags flags = MessageFlags.None)
    {
        var writer = bus.GetMessageWriter();
        writer.WriteMethodCallHeader(owner, path, interfaceName, call.Member, call.Signature, flags);
        call.Arguments?.Invoke(ref writer);
        return writer.CreateMessage();
    }

    private sealed record Context(InputMethodDialect Dialect, string Owner, string Path)
    {
        public string Composed = "";
    }
}
