using SDL;
using Tmds.DBus.Protocol;

namespace Drawing;

/// <summary>
/// The input method of a Linux desktop, spoken to over the desktop's message bus. It may end and begin anew while the game runs: the
/// window library's own way to it doesn't live through that.
/// </summary>
internal sealed class DesktopInputMethod : IDisposable
{
    /// <summary>How long a picture waits for what becomes of a key.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(1);

    private readonly DBusConnection bus;
    private readonly Action<string, bool> tell;
    private readonly Action<KeyStroke> giveBack;

    /// <summary>One for each dialect, there while an input method runs that speaks it; the bus's thread sets them.</summary>
    private readonly Context?[] contexts;
    private Context? served;
    private SDL_Rect place;
    private Task<bool> answer = Task.FromResult(false);

    /// <param name="dialects">The first one counts that somebody speaks.</param>
    /// <param name="tell">Takes text, and whether it is done or still being composed; called on any thread.</param>
    /// <param name="giveBack">Takes a key that was kept too early; called in turn with the text.</param>
    public DesktopInputMethod(string bus, InputMethodDialect[] dialects, Action<string, bool> tell, Action<KeyStroke> giveBack)
    {
        this.bus = new DBusConnection(bus);
        (this.tell, this.giveBack) = (tell, giveBack);
        contexts = new Context?[dialects.Length];
        _ = Task.Run(() => Run(dialects));
    }

    /// <summary>Called each frame, with the caret's place on the screen while the player writes.</summary>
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

    /// <summary>Drops what is being composed.</summary>
    public void Reset()
    {
        if (served is not null) Send(served, new("Reset"));
    }

    /// <returns>Whether the input method keeps the key to itself.</returns>
    public bool Take(KeyStroke stroke)
    {
        if (served is not { } there) return false;
        var isLate = !answer.IsCompleted;
        var asked = Ask(there, stroke);
        // Whoever held a key before they began to write has to be seen letting it go.
        if (!stroke.IsDown) return false;
        answer = asked;
        // One that stands still, as when it loads its words at the first key, gets the next keys as well: a word needs all of its letters.
        if (!isLate && asked.Wait(Patience)) return asked.Result;
        _ = GiveBack(asked, stroke);
        return true;
    }

    public void Dispose()
    {
        if (served is not null)
        {
            Follow(null);
            // The bus answers once it has passed on what was said before. Else the list of characters could stay on the screen.
            Task.WaitAny([bus.ListServicesAsync()], Patience);
        }
        bus.Dispose();
    }

    /// <summary>Keeps a context with whatever input methods there are.</summary>
    private async Task Run(InputMethodDialect[] dialects)
    {
        try
        {
            await bus.ConnectAsync();
            await Task.WhenAll(dialects.Select(Keep));
        }
        catch (DBusExceptionBase)
        {
            // The bus has ended with the desktop, or the window has: letters still come, each as it is typed.
        }
    }

    private async Task Keep(InputMethodDialect dialect, int rank)
    {
        using var services = await bus.WatchNameOwnerAsync(dialect.Service);
        // The input method may run while what answers for it has ended, or never began: the bus begins that when it is called.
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
            // It ends, or has only begun to begin.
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

    /// <summary>Nobody composes there any more: what stands there counts, and comes before the next key.</summary>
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
