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
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(1);

    private readonly DBusConnection bus;
    private readonly Action<string, bool> tell;
    private readonly Action<KeyStroke> giveBack;

    /// <summary>
    /// One input context for each supported input method, or null while that input method isn't running. The bus's thread sets them.
    /// </summary>
    private readonly Context?[] contexts;
    private Context? served;
    private SDL_Rect place;
    private Task<bool> answer = Task.FromResult(false);

    /// <param name="dialects">The supported input methods. The first one that is running is used.</param>
    /// <param name="tell">Receives text, and whether it is finished or still being composed. It can be called on any thread.</param>
    /// <param name="giveBack">Receives a key that the input method was asked about, but didn't use.</param>
    public DesktopInputMethod(string bus, InputMethodDialect[] dialects, Action<string, bool> tell, Action<KeyStroke> giveBack)
    {
        this.bus = new DBusConnection(bus);
        (this.tell, this.giveBack) = (tell, giveBack);
        contexts = new Context?[dialects.Length];
        _ = Task.Run(() => Run(dialects));
    }

    /// <summary>Must be called in each frame, with the caret's position on the screen, or null while the player isn't typing.</summary>
    public void Follow(SDL_Rect? caret)
    {
        var now = caret is null ? null : Array.Find(contexts, static context => context is not null);
        if (now != served)
        {
            if (served is not null)
            {
                Reset();
                Send(served, new("FocusOut"));
            }
            if (now is not null) Send(now, new("FocusIn"));
            (served, place) = (now, default);
        }
        if (now is null || caret!.Value.Equals(place)) return;
        place = caret.Value;
        Send(now, now.Dialect.Place(place));
    }

    /// <summary>Discards text that is still being composed.</summary>
    public void Reset()
    {
        if (served is not null) Send(served, new("Reset"));
    }

    /// <returns>Whether the input method uses the key.</returns>
    public bool Take(KeyStroke stroke)
    {
        if (served is not { } there) return false;
        var isLate = !answer.IsCompleted;
        var asked = Ask(there, stroke);
        // The game must always see when a key is released, because the key may have been held since before the player began to type.
        if (!stroke.IsDown) return false;
        answer = asked;
        // If the input method takes too long, such as while it loads its dictionary, send it the next keys too. Otherwise, the word would
        // lack some letters.
        if (!isLate && asked.Wait(Patience)) return asked.Result;
        _ = GiveBack(asked, stroke);
        return true;
    }

    public void Dispose()
    {
        if (served is not null)
        {
            Follow(null);
            // Wait until the bus has delivered all messages. Otherwise, the list of characters could stay on the screen.
            Task.WaitAny([bus.ListServicesAsync()], Patience);
        }
        bus.Dispose();
    }

    /// <summary>Connects to all supported input methods, and does so again whenever one of them restarts.</summary>
    private async Task Run(InputMethodDialect[] dialects)
    {
        try
        {
            await bus.ConnectAsync();
            await Task.WhenAll(dialects.Select(Keep));
        }
        catch (DBusExceptionBase)
        {
            // The desktop's message bus has ended, or the game's window was closed. The player can still type, but without the input
            // method.
        }
    }

    private async Task Keep(InputMethodDialect dialect, int rank)
    {
        using var services = await bus.WatchNameOwnerAsync(dialect.Service);
        // The service that connects programs to the input method may not be running, even if the input method is. A message makes the bus
        // start it.
        if ((await bus.ListServicesAsync()).Contains(dialect.Method))
            bus.TrySendMessage(Write(dialect.Service, "/", "org.freedesktop.DBus.Peer", new("Ping"), MessageFlags.NoReplyExpected));
        while (true)
        {
            var owner = await services.WaitForOwnerAsync(default);
            var end = new TaskCompletionSource();
            using var _ = services.GetOwnerChangedCancellationToken(owner).Register(end.SetResult);
            await Serve(dialect, rank, NameOwnerWatcher.GetOwnerBusName(owner), end.Task);
        }
    }

    private async Task Serve(InputMethodDialect dialect, int rank, string owner, Task end)
    {
        Context? there = null;
        try
        {
            var (path, maker) = dialect.Maker;
            var made = await bus.CallMethodAsync(
                Write(owner, path, maker, dialect.Create), static (answer, _) => answer.GetBodyReader().ReadObjectPathAsString(), null);
            there = new Context(dialect, owner, made);
            using var listening = await bus.AddMatchAsync(
                new MatchRule { Type = MessageType.Signal, Sender = owner, Path = made, Interface = dialect.Interface },
                (signal, _) => dialect.Read(signal),
                Hear, false, ObserverFlags.None, null);
            Send(there, dialect.Introduce);
            contexts[rank] = there;
            await end;
        }
        catch (DBusErrorReplyException)
        {
            // The input method is about to end, or isn't ready yet. Wait before the next attempt.
            await Task.WhenAny(end, Task.Delay(1000));
        }
        if (there is not null) Finish(there);
        contexts[rank] = null;

        void Hear(Notification<(string? Done, string? Composed)> news)
        {
            if (news.Value.Done is { } text) tell(text, true);
            if (news.Value.Composed is { } now) tell(there.Composed = now, false);
        }
    }

    /// <summary>
    /// Adds unfinished text to the text field when the input method stops. This must happen before the next key is handled.
    /// </summary>
    private void Finish(Context there)
    {
        if (Interlocked.Exchange(ref there.Composed, "") is { Length: > 0 } rest) tell(rest, true);
    }

    private async Task GiveBack(Task<bool> asked, KeyStroke stroke)
    {
        if (!await asked.ConfigureAwait(false)) giveBack(stroke);
    }

    private async Task<bool> Ask(Context there, KeyStroke stroke)
    {
        try
        {
            var message = Write(there.Owner, there.Path, there.Dialect.Interface, there.Dialect.Press(stroke));
            return await bus.CallMethodAsync(message, static (answer, _) => answer.GetBodyReader().ReadBool(), null).ConfigureAwait(false);
        }
        catch (DBusExceptionBase)
        {
            Finish(there);
            return false;
        }
    }

    private void Send(Context to, InputMethodDialect.Call call) =>
        bus.TrySendMessage(Write(to.Owner, to.Path, to.Dialect.Interface, call, MessageFlags.NoReplyExpected));

    private MessageBuffer Write(string owner, string path, string to, InputMethodDialect.Call call, MessageFlags flags = MessageFlags.None)
    {
        var writer = bus.GetMessageWriter();
        writer.WriteMethodCallHeader(owner, path, to, call.Member, call.Signature, flags);
        call.Arguments?.Invoke(ref writer);
        return writer.CreateMessage();
    }

    private sealed record Context(InputMethodDialect Dialect, string Owner, string Path)
    {
        public string Composed = "";
    }
}
