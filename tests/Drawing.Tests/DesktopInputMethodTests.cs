using System.Diagnostics;
using SDL;
using Tmds.DBus.Protocol;
using static Drawing.InputMethodDialect;

namespace Drawing.Tests;

public sealed class DesktopInputMethodTests : IDisposable
{
    private readonly Process bus = Process.Start(new ProcessStartInfo("dbus-daemon", "--session --print-address --nofork")
    {
        RedirectStandardOutput = true,
        RedirectStandardError = true,
    })!;

    public static TheoryData<string> Dialects => [nameof(FcitxDialect), nameof(IBusDialect)];

    public void Dispose()
    {
        bus.Kill();
        bus.Dispose();
    }

    [Theory]
    [MemberData(nameof(Dialects))]
    public async Task It_composes_again_whenever_it_has_ended_and_begun_anew(string name)
    {
        InputMethodDialect dialect = name == nameof(FcitxDialect) ? new FcitxDialect() : new IBusDialect();
        var address = (await bus.StandardOutput.ReadLineAsync())!;
        var told = new List<(string Text, bool IsDone)>();
        using var method = new DesktopInputMethod(address, dialect, (text, isDone) => told.Add((text, isDone)));
        Assert.False(Press('n'), "Nobody takes it.");

        for (var i = 0; i < 3; i++)
        {
            told.Clear();
            using (await Service.Begin(address, dialect))
            {
                await Until(() => Press('n'));
                Assert.True(Press(' '));
                Assert.False(Press('a', modifiers: 4));
                Assert.True(Press('h'));
                Assert.Equal([("n", false), ("你", true), ("", false), ("h", false)], told);
            }
            // Nobody would finish it any more.
            await Until(() => told[^1] == ("h", true));
            Assert.False(Press('n'));
        }

        bool Press(char letter, uint modifiers = 0)
        {
            method.Follow(new SDL_Rect { w = 1, h = 20 });
            return method.Take(new KeyStroke(letter, 38, modifiers, 0, IsDown: true));
        }
    }

    private static async Task Until(Func<bool> isSo)
    {
        for (var i = 0; !isSo(); i++)
        {
            Assert.True(i < 1000, "It takes too long.");
            await Task.Delay(10);
        }
    }

    /// <summary>Composes what is typed; Space makes a word of it. What is pressed with Control isn't for it.</summary>
    private sealed class Service(DBusConnection bus, InputMethodDialect dialect) : IPathMethodHandler, IDisposable
    {
        private const string Context = "/context";

        public string Path => "/";

        public bool HandlesChildPaths => true;

        private bool IsFcitx => dialect is FcitxDialect;

        public static async Task<Service> Begin(string address, InputMethodDialect dialect)
        {
            var bus = new DBusConnection(address);
            await bus.ConnectAsync();
            var service = new Service(bus, dialect);
            bus.AddMethodHandler(service);
            await bus.RequestNameAsync(dialect.Service, RequestNameOptions.None);
            return service;
        }

        public void Dispose() => bus.Dispose();

        public ValueTask HandleMethodAsync(MethodContext call)
        {
            if (call.Request.MemberAsString == "CreateInputContext")
            {
                using var made = call.CreateReplyWriter(IsFcitx ? "oay" : "o");
                made.WriteObjectPath(Context);
                if (IsFcitx) made.WriteArray(new byte[16]);
                call.Reply(made.CreateMessage());
            }
            else if (call.Request.MemberAsString == "ProcessKeyEvent")
            {
                var key = call.Request.GetBodyReader();
                var letter = (char)key.ReadUInt32();
                key.ReadUInt32();
                var isMine = key.ReadUInt32() == 0;
                if (isMine && letter == ' ') Commit("你");
                if (isMine) Compose(letter == ' ' ? "" : $"{letter}");
                using var answer = call.CreateReplyWriter("b");
                answer.WriteBool(isMine);
                call.Reply(answer.CreateMessage());
            }
            return default;
        }

        private void Commit(string text)
        {
            if (IsFcitx) Say("CommitString", "s", (ref writer) => writer.WriteString(text));
            else Say("CommitText", "v", (ref writer) => writer.WriteVariant(Wrap(text)));
        }

        private void Compose(string text)
        {
            if (IsFcitx)
                Say("UpdateFormattedPreedit", "a(si)i", (ref writer) =>
                {
                    var pieces = writer.WriteArrayStart(DBusType.Struct);
                    writer.WriteStructureStart();
                    writer.WriteString(text);
                    writer.WriteInt32(0);
                    writer.WriteArrayEnd(pieces);
                    writer.WriteInt32(0);
                });
            else
                Say("UpdatePreeditText", "vub", (ref writer) =>
                {
                    writer.WriteVariant(Wrap(text));
                    writer.WriteUInt32(0);
                    writer.WriteBool(true);
                });
        }

        private static VariantValue Wrap(string text) =>
            VariantValue.Struct(VariantValue.String("IBusText"), VariantValue.Int32(0), VariantValue.String(text));

        private void Say(string member, string signature, Arguments arguments)
        {
            var writer = bus.GetMessageWriter();
            writer.WriteSignalHeader(null, Context, dialect.Interface, member, signature);
            arguments(ref writer);
            bus.TrySendMessage(writer.CreateMessage());
        }
    }
}
