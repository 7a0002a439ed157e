using SDL;
using Tmds.DBus.Protocol;

namespace Drawing;

/// <summary>The messages that the game exchanges with one kind of input method on Linux.</summary>
internal abstract class InputMethodDialect
{
    /// <summary>The environment variable that contains the desktop's input method.</summary>
    public const string EnvironmentVariable = "XMODIFIERS";

    protected const string Title = "xingyu-park";

    public delegate void Arguments(ref MessageWriter writer);

    /// <summary>The name of the service that connects programs to the input method, on the desktop's message bus.</summary>
    public abstract string Service { get; }

    /// <summary>The name of the input method itself on the message bus. It is usually the same as the service's name.</summary>
    public virtual string Method => Service;

    /// <summary>
    /// The object that creates an input context, which stores the caret's position and the unfinished text of one program.
    /// </summary>
    public abstract (string Path, string Interface) ContextFactory { get; }

    /// <summary>The name of the interface of input contexts on the message bus.</summary>
    public abstract string Interface { get; }

    public abstract Call CreateContext { get; }

    /// <summary>Tells the input method that the game shows unfinished text itself.</summary>
    public abstract Call SetCapabilities { get; }

    /// <summary>Tells the input method where the caret is, so that its list of characters doesn't cover it.</summary>
    public abstract Call Place(SDL_Rect caret);

    public abstract Call Press(KeyStroke stroke);

    /// <summary>
    /// Reads a message from the input method. Returns finished text, or all text that is still being composed. Both are null if the message
    /// is about something else.
    /// </summary>
    public abstract (string? Done, string? Composed) ReadSignal(Message signal);

    /// <summary>Returns the supported input methods that this desktop may use, the preferred one first.</summary>
    public static InputMethodDialect[] FindSupported() => !OperatingSystem.IsLinux() || DBusAddress.Session is null ? []
        : (Environment.GetEnvironmentVariable(EnvironmentVariable) ?? "").ToLowerInvariant() switch
        {
            "" => [new FcitxDialect(), new IBusDialect()],
            var choice when choice.Contains("fcitx") => [new FcitxDialect()],
            var choice when choice.Contains("ibus") => [new IBusDialect()],
            _ => [],
        };

    protected static Arguments WriteNumbers(params int[] numbers) => (ref writer) =>
    {
        foreach (var number in numbers) writer.WriteInt32(number);
    };

    public readonly record struct Call(string Member, string? Signature = null, Arguments? Arguments = null);

    internal sealed class FcitxDialect : InputMethodDialect
    {
        private const ulong ShowsPreedit = 1 << 1, ShowsFormattedPreedit = 1 << 4;

        public override string Service => "org.freedesktop.portal.Fcitx";

        public override (string Path, string Interface) ContextFactory =>
            ("/org/freedesktop/portal/inputmethod", "org.fcitx.Fcitx.InputMethod1");

        public override string Interface => "org.fcitx.Fcitx.InputContext1";

        public override Call CreateContext => new("CreateInputContext", "a(ss)", static (ref writer) =>
        {
            var list = writer.WriteArrayStart(DBusType.Struct);
            writer.WriteStructureStart();
            writer.WriteString("program");
            writer.WriteString(Title);
            writer.WriteArrayEnd(list);
        });

        public override Call SetCapabilities =>
            new("SetCapability", "t", static (ref writer) => writer.WriteUInt64(ShowsPreedit | ShowsFormattedPreedit));

        public override Call Place(SDL_Rect caret) => new("SetCursorRect", "iiii", WriteNumbers(caret.x, caret.y, caret.w, caret.h));

        public override Call Press(KeyStroke stroke)
        {
            var (symbol, code, modifiers, time, isDown) = stroke;
            return new("ProcessKeyEvent", "uuubu", (ref writer) =>
            {
                writer.WriteUInt32(symbol);
                writer.WriteUInt32(code);
                writer.WriteUInt32(modifiers);
                writer.WriteBool(!isDown);
                writer.WriteUInt32(time);
            });
        }

        public override (string? Done, string? Composed) ReadSignal(Message signal)
        {
            var reader = signal.GetBodyReader();
            switch (signal.MemberAsString)
            {
                case "CommitString": return (reader.ReadString(), null);
                case "UpdateFormattedPreedit":
                    var text = "";
                    // Each part of the text is followed by its format, which isn't needed.
                    for (var end = reader.ReadArrayStart(DBusType.Struct); reader.HasNext(end); reader.ReadInt32())
                    {
                        reader.AlignStruct();
                        text += reader.ReadString();
                    }
                    return (null, text);
                default: return default;
            }
        }
    }

    internal sealed class IBusDialect : InputMethodDialect
    {
        private const int ShowsPreedit = 1 << 0, TellsFocus = 1 << 3;
        private const uint Released = 1 << 30;

        /// <summary>X11's key codes begin at 8, but this input method expects them to begin at 0.</summary>
        private const uint FirstCode = 8;

        public override string Service => "org.freedesktop.portal.IBus";

        public override string Method => "org.freedesktop.IBus";

        public override (string Path, string Interface) ContextFactory => ("/org/freedesktop/IBus", "org.freedesktop.IBus.Portal");

        public override string Interface => "org.freedesktop.IBus.InputContext";

        public override Call CreateContext => new("CreateInputContext", "s", static (ref writer) => writer.WriteString(Title));

        public override Call SetCapabilities => new("SetCapabilities", "u", WriteNumbers(ShowsPreedit | TellsFocus));

        public override Call Place(SDL_Rect caret) => new("SetCursorLocation", "iiii", WriteNumbers(caret.x, caret.y, caret.w, caret.h));

        public override Call Press(KeyStroke stroke) => new("ProcessKeyEvent", "uuu",
            WriteNumbers((int)stroke.Symbol, (int)(stroke.Code - FirstCode), (int)(stroke.Modifiers | (stroke.IsDown ? 0 : Released))));

        public override (string? Done, string? Composed) ReadSignal(Message signal)
        {
            var reader = signal.GetBodyReader();
            switch (signal.MemberAsString)
            {
                case "CommitText": return (ReadText(ref reader), null);
                case "UpdatePreeditText":
                    var text = ReadText(ref reader);
                    reader.ReadUInt32();
                    return (null, reader.ReadBool() ? text : "");
                case "HidePreeditText": return (null, "");
                default: return default;
            }
        }

        /// <summary>Reads text from a value that also contains its type and its format.</summary>
        private static string ReadText(ref Reader reader) => reader.ReadVariantValue().GetItem(2).GetString();
    }
}
