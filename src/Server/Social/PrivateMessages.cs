using DefProto;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>Private messages between friends. They are kept, and wait for whoever is away.</summary>
public sealed class PrivateMessages(ParkServer server) : Feature(server)
{
    private const string MediaAddress = "park:";
    private const int Longest = 500;
    private const int LongestMedia = 240 << 10;
    private const int MostAtOnce = 50;

    /// <summary>What one player may leave here in a day: about a hundred large pictures.</summary>
    private const int MostOfOne = 24 << 20;
    private static readonly TimeSpan OfOne = TimeSpan.FromDays(1) / MostOfOne;

    /// <summary>So many pictures and voices all residents together keep.</summary>
    private const int MostWithResidents = 100;
    private static readonly TimeSpan RevokeTime = TimeSpan.FromMinutes(2);

    private static readonly Refusal Blocked = new("IM-001", "the receiver has blocked the sender");
    private static readonly Refusal Failed = new("IM-003", "the message can't be sent");
    private static readonly Refusal NotYours = new("IM-004", "the message is somebody else's, or gone");

    /// <summary>What somebody has written while their line stood still for half a minute comes at once.</summary>
    private readonly RateLimit<long> written = new(server.Clock, TimeSpan.FromSeconds(1), atOnce: 40);

    /// <summary>
    /// How many bytes are kept for good of each player; of all guests from one address, who may be a party, or one who is always
    /// somebody else; and of all guests together. Words have room of their own, which no picture takes.
    /// </summary>
    private readonly RateLimit<(long Uid, bool IsText)> keptOfOne = new(server.Clock, OfOne, atOnce: MostOfOne);
    private readonly RateLimit<(string Address, bool IsText)> keptFromAddress = new(server.Clock, OfOne, atOnce: MostOfOne * 4);
    private readonly RateLimit<bool> keptOfGuests = new(server.Clock, OfOne / 4, atOnce: MostOfOne * 20);

    private Friends Friends => Server.Get<Friends>();

    [Route("im.session.list")]
    public ImSessions List(Player player, ImFetchSessions request)
    {
        var reply = new ImSessions();
        var (book, outside) = (Friends.BookOf(player.Uid), Server.Get<Admission>().Outside(player));
        foreach (var uid in book.Keys.Where(uid => book[uid].IsFriend).Union(outside.Keys))
        {
            if (Friends.Find(uid) is not { } person) continue;
            var session = Describe(player, person, book.GetValueOrDefault(uid) ?? new Contact());
            if (outside.TryGetValue(uid, out var since)) (session.Outside, session.NewestTime) = (uid, Math.Max(since, session.NewestTime));
            reply.Sessions.Add(session);
        }
        return reply;
    }

    [Route("im.message.history")]
    public Answer<ImHistory> Pull(Player player, ImPullHistory request)
    {
        if (Friends.Find(request.Account) is not { } person) return NotYours;
        _ = long.TryParse(request.Before, out var before);
        var letters = Server.Accounts.Letters(player.Uid, person.Uid, before, Math.Clamp(request.Count, 1, MostAtOnce));
        return new ImHistory { Messages = { letters.Select(letter => For(player.Uid, letter, person.Account)) } };
    }

    [Route("im.message.send", Longest = LongestMedia + (8 << 10), RequiresDisk = true)]
    public Answer<ImSent> Send(Player player, ImSend request)
    {
        if (Friends.Find(request.Account) is not { } person || !Friends.AreFriends(player.Uid, person.Uid)) return Failed;
        if (Friends.HasBlocked(person.Uid, player.Uid)) return Blocked;
        if (Friends.HasBlocked(player.Uid, person.Uid)
            || Read(request) is not { } message
            || !written.Allows(player.Uid)
            || !MayKeep(player, message.CalculateSize() + request.Media.Length, isText: request.Media.IsEmpty))
            return Failed;
        written.AddUse(player.Uid);
        var letter = Deliver(
            PlayerSummary.Of(player.Account), person, message, request.Media.Length > 0 ? request.Media.ToByteArray() : null);
        if (Server.Get<Residents>().Find(person.Uid) is { } resident)
        {
            if (request.Media.Length > 0) Server.Accounts.TidyResidents(MostWithResidents);
            Server.Get<ResidentFriends>().Read(player, resident, message);
        }
        return new ImSent { Message = For(player.Uid, letter, person.Account) };
    }

    [Route("im.message.read")]
    public void Read(Player player, ImRead request)
    {
        if (Friends.Find(request.Account) is not { } person || !Friends.AreFriends(player.Uid, person.Uid)) return;
        var read = Server.Accounts.LastLetter(player.Uid, person.Uid, request.Time > 0 ? request.Time : long.MaxValue);
        if (read == 0) return;
        Friends.Change(player.Uid, person.Uid, contact => (contact.LastRead, contact.ReadUpTo) = (Math.Max(read, contact.LastRead), 0));
    }

    [Route("im.message.media")]
    public Answer<ImMedia> Fetch(Player player, ImFetchMedia request)
    {
        if (!request.Url.StartsWith(MediaAddress, StringComparison.Ordinal)
            || Find(player, request.Url[MediaAddress.Length..]) is not { } letter)
            return NotYours;
        return Server.Accounts.Media(letter.Id) is { } data ? new ImMedia { Data = ByteString.CopyFrom(data) } : NotYours;
    }

    [Route("im.message.revoke", RequiresDisk = true)]
    public Answer<ImDone> Revoke(Player player, ImRevoke request)
    {
        if (Find(player, request.Id) is not { } letter || letter.Sender != player.Uid) return NotYours;
        if (Server.Clock.Date.ToUnixTimeMilliseconds() - letter.Message.Time > RevokeTime.TotalMilliseconds) return NotYours;
        Server.Accounts.Revoke(letter.Id);
        Server.Find(letter.Receiver)?.Push("im.message.revoked", For(letter.Receiver, letter, player.Account.Name));
        return new ImDone();
    }

    /// <summary>What friends give each other stands among their letters, too.</summary>
    internal void Remember(Player from, PlayerSummary? person, TableGift gift, int amount)
    {
        if (person is null || !Friends.AreFriends(from.Uid, person.Uid) || Friends.HasBlocked(person.Uid, from.Uid)) return;
        var message = new ImMessage
        {
            Kind = ImMessage.Types.Kind.Gift,
            GiftName = gift.Name ?? "",
            GiftIcon = gift.Icon ?? "",
            GiftNum = amount
        };
        from.Push("im.message.coming", For(from.Uid, Deliver(PlayerSummary.Of(from.Account), person, message), person.Account));
        if (Server.Get<Residents>().Find(person.Uid) is { } resident) Server.Get<ResidentFriends>().Read(from, resident, message);
    }

    /// <summary>Keeps a message and hands it to its receiver, who may be away.</summary>
    internal PrivateMessage Deliver(PlayerSummary sender, PlayerSummary receiver, ImMessage message, byte[]? media = null)
    {
        message.Time = Server.Clock.Date.ToUnixTimeMilliseconds();
        var letter = Server.Accounts.Send(sender.Uid, receiver.Uid, message, media);
        Server.Find(receiver.Uid)?.Push("im.message.coming", For(receiver.Uid, letter, sender.Account));
        return letter;
    }

    private static ImMessage? Read(ImSend request)
    {
        var isMedia = request.Kind is ImMessage.Types.Kind.Picture or ImMessage.Types.Kind.Voice;
        if (isMedia)
        {
            return request.Media.Length is > 0 and <= LongestMedia && Duration(request) is { } length
                ? new ImMessage { Kind = request.Kind, Duration = length }
                : null;
        }
        var text = TextFilter.Clean(request.Text, hasLines: true);
        var isText = request.Kind == ImMessage.Types.Kind.Text && request.Media.IsEmpty && text.Length is > 0 and <= Longest;
        return isText && !TextFilter.IsForbidden(text) ? new ImMessage { Kind = request.Kind, Text = text } : null;
    }

    /// <summary>Milliseconds of a voice; none when it is damaged.</summary>
    private static long? Duration(ImSend request) =>
        request.Kind == ImMessage.Types.Kind.Picture ? 0 : VoiceNote.Milliseconds(request.Media.Span);

    /// <summary>A message as one of the two sees it.</summary>
    private static ImMessage For(long reader, PrivateMessage letter, string other)
    {
        var message = letter.Message.Clone();
        message.Id = letter.Id.ToString();
        message.Account = other;
        message.IsOwn = letter.Sender == reader;
        if (message.Kind is ImMessage.Types.Kind.Picture or ImMessage.Types.Kind.Voice) message.Url = MediaAddress + message.Id;
        return message;
    }

    private static string InOneLine(ImMessage message) => message.Kind switch
    {
        ImMessage.Types.Kind.Voice => "[语音]",
        ImMessage.Types.Kind.Picture => "[图片]",
        ImMessage.Types.Kind.Gift => "[礼物]",
        _ => message.Text.ReplaceLineEndings(" "),
    };

    private ImSession Describe(Player player, PlayerSummary person, Contact contact)
    {
        var newest = Newest(player, person)?.Message;
        return new ImSession
        {
            Account = person.Account,
            Name = person.Name,
            Head = $"avatar:{person.Avatar}",
            IsOnline = ResidentFriends.IsResident(person.Uid) || Server.Find(person.Uid) is not null,
            Unread = Server.Accounts.CountUnread(player.Uid, person.Uid, contact),
            Newest = newest is null ? "" : InOneLine(newest),
            NewestTime = newest?.Time ?? 0,
        };
    }

    private PrivateMessage? Newest(Player player, PlayerSummary person) =>
        Server.Accounts.Letters(player.Uid, person.Uid, 0, 1).FirstOrDefault();

    /// <summary>A message that the player has written or got.</summary>
    private PrivateMessage? Find(Player player, string id) =>
        long.TryParse(id, out var number) && Server.Accounts.FindLetter(number) is { } letter
            && (letter.Sender == player.Uid || letter.Receiver == player.Uid) ? letter : null;

    private bool MayKeep(Player player, int bytes, bool isText)
    {
        if (!keptOfOne.Allows((player.Uid, isText))) return false;
        if (player.Connection?.Address is { } address)
        {
            // Strangers use up nothing of what is there for whom the park knows.
            if ((!keptFromAddress.Allows((address, isText)) || !keptOfGuests.Allows(isText)) && !Server.Get<Admission>().Knows(player.Uid))
                return false;
            keptFromAddress.AddUse((address, isText), bytes);
            keptOfGuests.AddUse(isText, bytes);
        }
        keptOfOne.AddUse((player.Uid, isText), bytes);
        return true;
    }
}
