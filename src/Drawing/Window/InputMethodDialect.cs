using SDL;
using Tmds.DBus.Protocol;

namespace Drawing;

/// <summary>How one family of input methods is spoken to over the desktop's message bus.</summary>
internal abstract class InputMethodDialect
{
    /// <summary>The variable by which a desktop sets an input method for its programs.</summary>
    public const string Choice = "XMODIFIERS";

    protected const string Title = "xingyu-park";

    public delegate void Arguments(ref MessageWriter writer);

    /// <summary>Its name on the bus, which belongs to whichever program serves at the moment.</summary>
    public abstract string Service { get; }

    /// <summary>The name of the input method itself, where another program answers for it.</summary>
    public virtual string Method => Service;

    /// <summary>What gives each program a context: a place to write in, with what is being composed there.</summary>
    public abstract (string Path, string Interface) Maker { get; }

    /// <summary>Of the contexts.</summary>
    public abstract string Interface { get; }

    public abstract Call Create { get; }

    /// <summary>Says that the game shows what is being composed by itself.</summary>
    public abstract Call Introduce { get; }

    /// <summary>Where the list of characters has to leave the screen free.</summary>
    public abstract Call Place(SDL_Rect caret);

    public abstract Call Press(KeyStroke stroke);

    /// <summary>What a signal says: text that is done, or all that is being composed now; neither for other news.</summary>
    public abstract (string? Done, string? Composed) Read(Message signal);

    /// <summary>
    /// Of the input method that the desktop has set for its programs. Some run one and set nothing: then all, in the order in which
    /// they count where several run. None where the window library has to see to it.
    /// </summary>
    public static InputMethodDialect[] Find() => !OperatingSystem.IsLinux() || DBusAddress.Session is null ? []
        : (Environment.GetEnvironmentVariable(Choice) ?? "").ToLowerInvariant() switch
        {
            "" => [new FcitxDialect(), new IBusDialect()],
            var choice when choice.Contains("fcitx") => [new FcitxDialect()],
            var choice when choice.Contains("ibus") => [new IBusDialect()],
            _ => [],
        };

    protected static Arguments Numbers(params int[] numbers) => (ref writer) =>
    {
        foreach (var number in numbers) writer.WriteInt32(number);
    };

    public readonly record struct Call(string Member, string? Signature = null, Arguments? Arguments = null);

    internal sealed class FcitxDialect : InputMethodDialect
    {
        private const ulong ShowsPreedit = 1 << 1, ShowsFormattedPreedit = 1 << 4;

        public override string Service => "org.freedesktop.portal.Fcitx";

        public override (string Path, string Interface) Maker => ("/org/freedesktop/portal/inputmethod", "org.fcitx.Fcitx.InputMethod1");

        public override string Interface => "org.fcitx.Fcitx.InputContext1";

        public override Call Create => new("CreateInputContext", "a(ss)", static (ref writer) =>
        {
            var list = writer.WriteArrayStart(DBusType.Struct);
            writer.WriteStructureStart();
            writer.WriteString("program");
            writer.WriteString(Title);
            writer.WriteArrayEnd(list);
        });

        public override Call Introduce =>
            new("SetCapability", "t", static (ref writer) => writer.WriteUInt64(ShowsPreedit | ShowsFormattedPreedit));

        public override Call Place(SDL_Rect caret) => new("SetCursorRect", "iiii", Numbers(caret.x, caret.y, caret.w, caret.h));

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

        public override (string? Done, string? Composed) Read(Message signal)
        {
            var reader = signal.GetBodyReader();
            switch (signal.MemberAsString)
            {
                case "CommitString": return (reader.ReadString(), null);
                case "UpdateFormattedPreedit":
                    var text = "";
                    // Each piece with its looks.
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

        /// <summary>X11 counts keys from eight on.</summary>
        private const uint FirstCode = 8;

        public override string Service => "org.freedesktop.portal.IBus";

        public override string Method => "org.freedesktop.IBus";

        public override (string Path, string Interface) Maker => ("/org/freedesktop/IBus", "org.freedesktop.IBus.Portal");

        public override string Interface => "org.freedesktop.IBus.InputContext";

        public override Call Create => new("CreateInputContext", "s", static (ref writer) => writer.WriteString(Title));

        public override Call Introduce => new("SetCapabilities", "u", Numbers(ShowsPreedit | TellsFocus));

        public override Call Place(SDL_Rect caret) => new("SetCursorLocation", "iiii", Numbers(caret.x, caret.y, caret.w, caret.h));

        public override Call Press(KeyStroke stroke) => new("ProcessKeyEvent", "uuu",
            Numbers((int)stroke.Symbol, (int)(stroke.Code - FirstCode), (int)(stroke.Modifiers | (stroke.IsDown ? 0 : Released))));

        public override (string? Done, string? Composed) Read(Message signal)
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

        /// <summary>A text comes with its kind before it and its looks behind it.</summary>
        private static string ReadText(ref Reader reader) => reader.ReadVariantValue().GetItem(2).GetString();
    }
}
