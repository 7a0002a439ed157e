/*
 * Plays the part of an IBus or Fcitx input method on a D-Bus connection, with the dialect choosing
 * the service name, the interface and the message formats. Start connects and registers the
 * object, and from then on the game's calls arrive in HandleMethodAsync. That method records focus
 * and caret for tests to read, and answers keys with signals that carry composed or finished text.
 * Both kinds of text go out through SendSignal, from the one context path that the game is given.
 */
using Tmds.DBus.Protocol;
using static Drawing.InputMethodDialect;

namespace Drawing.Tests;

/// <summary>
/// A simple input method for tests. It composes the typed letters until Space turns them into a word, and ignores keys pressed with Ctrl.
/// </summary>
internal sealed class TestInputMethod(DBusConnection bus, InputMethodDialect dialect) : IPathMethodHandler, IDisposable
{
    private const string Context = "/context";

    /// <summary>The input method answers calls only while this event is set.</summary>
    public ManualResetEventSlim CanAnswer { get; } = new(true);

    /// <summary>Whether the game has reported that the player is typing in a field.</summary>
    public bool HasFocus { get; private set; }

    /// <summary>The caret's position and size on the screen, as reported by the game.</summary>
    public (int X, int Y, int Width, int Height) CaretArea { get; private set; }

    public string Path => "/";

    /// <summary>
    /// The handler is registered at the root, so this is what lets calls to the context path reach
    /// it too.
    /// </summary>
    public bool HandlesChildPaths => true;

    private bool IsFcitx => dialect is FcitxDialect;

    public static async Task<TestInputMethod> Start(string busAddress, InputMethodDialect dialect)
    {
        var bus = new DBusConnection(busAddress);
        await bus.ConnectAsync();
        var service = new TestInputMethod(bus, dialect);
        // The handler comes before the name, so that whoever sees the name on the bus can already
        // call it.
        bus.AddMethodHandler(service);
        await bus.RequestNameAsync(dialect.Service, RequestNameOptions.None);
        return service;
    }

    public void Dispose() => bus.Dispose();

    public ValueTask HandleMethodAsync(MethodContext call)
    {
        // This blocks the handler itself, so while the event is reset a call gets neither an
        // answer nor any effect on the properties.
        CanAnswer.Wait();
        var message = call.Request.GetBodyReader();
        switch (call.Request.MemberAsString)
        {
            case "FocusIn" or "FocusOut": HasFocus = call.Request.MemberAsString == "FocusIn"; break;
            case "SetCursorRect" or "SetCursorLocation":
                CaretArea = (message.ReadInt32(), message.ReadInt32(), message.ReadInt32(), message.ReadInt32());
                break;
            case "CreateInputContext":
                // Fcitx expects a byte array after the object path, IBus only the path.
                using (var made = call.CreateReplyWriter(IsFcitx ? "oay" : "o"))
                {
                    made.WriteObjectPath(Context);
                    if (IsFcitx) made.WriteArray(new byte[16]);
                    call.Reply(made.CreateMessage());
                }
                break;
            case "ProcessKeyEvent":
                var letter = (char)message.ReadUInt32();
                message.ReadUInt32();
                // The third number is the state of the modifier keys, and any state but 0 leaves
                // the key to the game. For example, 'a' with state 0 sends the composition "a" and
                // answers true, while 'a' with another state sends nothing and answers false.
                var isMine = message.ReadUInt32() == 0;
                if (isMine && letter == ' ') SendFinishedText("你");
                // Each letter replaces the composition: after 'a' and 'b' it is "b". Space empties
                // it, once the finished word has been sent. The signals go out before the reply to
                // the key.
                if (isMine) SendComposition(letter == ' ' ? "" : $"{letter}");
                using (var answer = call.CreateReplyWriter("b"))
                {
                    answer.WriteBool(isMine);
                    call.Reply(answer.CreateMessage());
                }
                break;
        }
        return default;
    }

    private void SendFinishedText(string text)
    {
        if (IsFcitx) SendSignal("CommitString", "s", (ref writer) => writer.WriteString(text));
        else SendSignal("CommitText", "v", (ref writer) => writer.WriteVariant(WrapText(text)));
    }

    private void SendComposition(string text)
    {
        if (IsFcitx)
            SendSignal("UpdateFormattedPreedit", "a(si)i", (ref writer) =>
            {
                var pieces = writer.WriteArrayStart(DBusType.Struct);
                writer.WriteStructureStart();
                writer.WriteString(text);
                writer.WriteInt32(0);
                // Ending the array fixes its length, so the last number, which stands outside it
                // in the signature, must come after this.
                writer.WriteArrayEnd(pieces);
                writer.WriteInt32(0);
            });
        else
            SendSignal("UpdatePreeditText", "vub", (ref writer) =>
            {
                writer.WriteVariant(WrapText(text));
                writer.WriteUInt32(0);
                writer.WriteBool(true);
            });
    }

    private static VariantValue WrapText(string text) =>
        VariantValue.Struct(VariantValue.String("IBusText"), VariantValue.Int32(0), VariantValue.String(text));

    private void SendSignal(string member, string signature, Arguments arguments)
    {
        var writer = bus.GetMessageWriter();
        writer.WriteSignalHeader(null, Context, dialect.Interface, member, signature);
        // The writer is passed by reference so that the arguments land in the message that is sent
        // below. They must match the signature in type and order.
        arguments(ref writer);
        bus.TrySendMessage(writer.CreateMessage());
    }
}
