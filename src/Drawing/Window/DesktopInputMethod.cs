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
    private readonly InputMethodDialect dialect;
    private readonly Action<string, bool> tell;

    /// <summary>There while an input method runs; the bus's thread sets it.</summary>
    private volatile Context? context;
    private Context? served;
    private SDL_Rect place;
    private Task<bool> answer = Task.FromResult(false);

    /// <param name="tell">Takes text, and whether it is done or still being composed; called on any thread.</param>
    public DesktopInputMethod(string bus, InputMethodDialect dialect, Action<string, bool> tell)
    {
        this.bus = new DBusConnection(bus);
        (this.dialect, this.tell) = (dialect, tell);
        _ = Task.Run(Run);
    }

    /// <summary>Called each frame, with the caret's place on the screen while the player writes.</summary>
    public void Follow(SDL_Rect? caret)
    {
        var now = caret is null ? null : context;
        if (now != served)
        {
            if (served is not null)
            {
                Send(served, new("Reset"));
                Send(served, new("FocusOut"));
            }
            if (now is not null) Send(now, new("FocusIn"));
            (served, place) = (now, default);
        }
        if (now is null || caret!.Value.Equals(place)) return;
        place = caret.Value;
        Send(now, dialect.Place(place));
    }

    /// <returns>Whether the input method keeps the key to itself.</returns>
    public bool Take(KeyStroke stroke)
    {
        // One that stands still isn't asked again before it has answered.
        if (served is not { } there || !answer.IsCompleted) return false;
        var asked = Ask(there, stroke);
        // Whoever held a key before they began to write has to be seen letting it go.
        if (!stroke.IsDown) return false;
        answer = asked;
        return !asked.Wait(Patience) || asked.Result;
    }

    public void Dispose() => bus.Dispose();

    /// <summary>Keeps a context with whatever input method there is.</summary>
    private async Task Run()
    {
        try
        {
            await bus.ConnectAsync();
            using var services = await bus.WatchNameOwnerAsync(dialect.Service);
            while (true)
            {
                var owner = await services.WaitForOwnerAsync(default);
                var end = new TaskCompletionSource();
                using var _ = services.GetOwnerChangedCancellationToken(owner).Register(end.SetResult);
                await Serve(NameOwnerWatcher.GetOwnerBusName(owner), end.Task);
            }
        }
        catch (DBusExceptionBase)
        {
            // The bus has ended with the desktop, or the window has: letters still come, each as it is typed.
        }
    }

    private async Task Serve(string owner, Task end)
    {
        var composed = "";
        try
        {
            var (path, maker) = dialect.Maker;
            var made = await bus.CallMethodAsync(
                Write(owner, path, maker, dialect.Create), static (answer, _) => answer.GetBodyReader().ReadObjectPathAsString(), null);
            using var listening = await bus.AddMatchAsync(
                new MatchRule { Type = MessageType.Signal, Sender = owner, Path = made, Interface = dialect.Interface },
                (signal, _) => dialect.Read(signal),
                Hear, false, ObserverFlags.None, null);
            var there = new Context(owner, made);
            Send(there, dialect.Introduce);
            context = there;
            await end;
        }
        catch (DBusErrorReplyException)
        {
            // It ends, or has only begun to begin.
            await Task.WhenAny(end, Task.Delay(1000));
        }
        context = null;
        // Nobody will finish it any more.
        if (composed.Length > 0) tell(composed, true);

        void Hear(Notification<(string? Done, string? Composed)> news)
        {
            if (news.Value.Done is { } text) tell(text, true);
            if (news.Value.Composed is { } now) tell(composed = now, false);
        }
    }

    private async Task<bool> Ask(Context there, KeyStroke stroke)
    {
        try
        {
            var message = Write(there.Owner, there.Path, dialect.Interface, dialect.Press(stroke));
            return await bus.CallMethodAsync(message, static (answer, _) => answer.GetBodyReader().ReadBool(), null).ConfigureAwait(false);
        }
        catch (DBusExceptionBase)
        {
            return false;
        }
    }

    private void Send(Context to, InputMethodDialect.Call call) =>
        bus.TrySendMessage(Write(to.Owner, to.Path, dialect.Interface, call, MessageFlags.NoReplyExpected));

    private MessageBuffer Write(string owner, string path, string to, InputMethodDialect.Call call, MessageFlags flags = MessageFlags.None)
    {
        var writer = bus.GetMessageWriter();
        writer.WriteMethodCallHeader(owner, path, to, call.Member, call.Signature, flags);
        call.Arguments?.Invoke(ref writer);
        return writer.CreateMessage();
    }

    private sealed record Context(string Owner, string Path);
}
