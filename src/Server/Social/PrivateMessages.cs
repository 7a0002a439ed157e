/*
 * Handles the client's requests to list, read, send and revoke private messages, and adds gifts
 * and other messages for the server's own code. New messages pass through DeliverMessage, which
 * stamps the time, saves the message and only then pushes it to a receiver who is online. Saved
 * messages are the same for both sides, and ConvertForClient fills in what differs for each
 * reader. The rate limits are the only state kept here. They are checked before a message is saved
 * and charged only once it is accepted.
 */
using DefProto;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>Private messages between friends. They are saved, so that players who are offline can read them later.</summary>
public sealed class PrivateMessages(ParkServer server) : Feature(server)
{
    /// <summary>
    /// ConvertForClient puts this before the message's id, and FetchPictureOrSound takes it off
    /// again: message 57 has the address "park:57". Addresses that clients already hold stop
    /// working if it changes.
    /// </summary>
    private const string MediaAddress = "park:";
    /// <summary>
    /// Counted after cleaning, in UTF-16 units, so many emoji count as two. Longer texts are
    /// refused, not cut.
    /// </summary>
    private const int MaxLength = 500;
    private const int MaxMediaSize = 240 << 10;
    private const int MaxHistoryCount = 50;

    /// <summary>How many bytes of messages one player can send a day. This is enough for about a hundred large pictures.</summary>
    private const int MaxBytesPerDay = 24 << 20;

    /// <summary>
    /// Disk space that pictures, voice messages and strangers' texts can't use, in bytes. Coins and purchases must still be saved.
    /// </summary>
    private const long ReservedSpace = 256 << 20;
    /// <summary>
    /// 86,400 seconds divided by 25,165,824 bytes is about 3.4 milliseconds per byte.
    /// </summary>
    private static readonly TimeSpan TimePerByte = TimeSpan.FromDays(1) / MaxBytesPerDay;

    /// <summary>Maximum number of saved pictures and voice messages that a player has sent to residents.</summary>
    private const int MaxResidentMedia = 100;
    private static readonly TimeSpan RevokeTime = TimeSpan.FromMinutes(2);

    /// <summary>
    /// Only for a block by the receiver. A sender who has blocked the receiver gets Failed instead.
    /// </summary>
    private static readonly Refusal Blocked = new("IM-001", "the receiver has blocked the sender");
    private static readonly Refusal Failed = new("IM-003", "the message can't be sent");
    /// <summary>
    /// Covers unknown ids, other people's messages and expired revocations alike, so the answer
    /// doesn't reveal whether an id exists.
    /// </summary>
    private static readonly Refusal NotYours = new("IM-004", "the message is somebody else's, or gone");

    /// <summary>Allows many messages at once, because a client that was offline sends all its waiting messages together.</summary>
    private readonly RateLimit<long> messageLimit = new(server.Clock, TimeSpan.FromSeconds(1), atOnce: 40);

    /// <summary>
    /// Limits how many bytes each player can save on the server. Texts are counted separately from pictures and voice messages.
    /// </summary>
    private readonly RateLimit<(long Uid, bool IsText)> playerStorageLimit = new(server.Clock, TimePerByte, atOnce: MaxBytesPerDay);
    private readonly RateLimit<(string Address, bool IsText)> addressStorageLimit = new(
        server.Clock, TimePerByte, atOnce: MaxBytesPerDay * 4);
    /// <summary>
    /// The key is just IsText, so all players together share two allowances, one for texts and one
    /// for media. Trusted players' bytes are counted too, although they aren't refused.
    /// </summary>
    private readonly RateLimit<bool> guestStorageLimit = new(server.Clock, TimePerByte / 4, atOnce: MaxBytesPerDay * 20);

    private Friends Friends => Server.Get<Friends>();

    [Route("im.session.list")]
    public ImSessions ListConversations(Player player, ImFetchSessions request)
    {
        var sessions = new List<ImSession>();
        var (contacts, waitingPlayers) = (Friends.LoadContacts(player.Uid), Server.Get<Admission>().GetWaitingPlayers(player));
        var blockedUids = Server.Get<PlayerInteractions>().FindPlayersBlockedBy(player.Uid);
        var friendUids = contacts.Keys.Where(uid => contacts[uid] is { IsFriend: true, IsBlocked: false } && !blockedUids.Contains(uid));
        // Union keeps a friend who is also waiting from being listed twice.
        foreach (var uid in friendUids.Union(waitingPlayers.Keys))
        {
            if (Friends.FindPerson(uid) is not { } person) continue;
            var session = CreateConversationEntry(player, person, contacts.GetValueOrDefault(uid) ?? new Contact());
            // A waiting player is placed by the later of the two times, so an old conversation
            // doesn't push them down the list.
            if (waitingPlayers.TryGetValue(uid, out var since))
                (session.Outside, session.NewestTime) = (uid, Math.Max(since, session.NewestTime));
            sessions.Add(session);
        }
        // Begin with the newest ones, because clients ignore the end of a long list.
        return new ImSessions { Sessions = { sessions.OrderByDescending(session => session.NewestTime) } };
    }

    [Route("im.message.history")]
    public Answer<ImHistory> GetHistory(Player player, ImPullHistory request)
    {
        if (Friends.FindPerson(request.Account) is not { } person) return NotYours;
        // If Before is missing or isn't a number, this is 0, the value with which
        // FindNewestMessage also asks for the latest message.
        _ = long.TryParse(request.Before, out var before);
        // A count of 0 or less becomes 1, and 200 becomes 50.
        var messages = Server.Accounts.GetMessages(player.Uid, person.Uid, before, Math.Clamp(request.Count, 1, MaxHistoryCount));
        return new ImHistory { Messages = { messages.Select(message => ConvertForClient(player.Uid, message, person.Account)) } };
    }

    /// <summary>
    /// The extra 8 KiB leave room for the other fields of a request with the largest picture.
    /// </summary>
    [Route("im.message.send", MaxBytes = MaxMediaSize + (8 << 10), RequiresDisk = true)]
    public Answer<ImSent> SendMessage(Player player, ImSend request)
    {
        if (Friends.FindPerson(request.Account) is not { } person || !Friends.AreFriends(player.Uid, person.Uid)) return Failed;
        if (Friends.HasBlocked(person.Uid, player.Uid)) return Blocked;
        // The order matters: TryReserveStorage charges the player's allowance, so it must come
        // last. A message that is invalid or too frequent then costs no storage.
        if (Friends.HasBlocked(player.Uid, person.Uid)
            || ParseMessage(request) is not { } message
            || !messageLimit.IsUseAllowed(player.Uid)
            || !TryReserveStorage(player, message.CalculateSize() + request.Media.Length, isText: request.Media.IsEmpty))
            return Failed;
        messageLimit.AddUse(player.Uid);
        var savedMessage = DeliverMessage(
            PlayerSummary.FromAccount(player.Account), person, message, request.Media.Length > 0 ? request.Media.ToByteArray() : null);
        if (Server.Get<Residents>().Find(person.Uid) is { } resident)
        {
            // Runs after the new message has been saved, so that one counts towards the maximum
            // too.
            if (request.Media.Length > 0) Server.Accounts.DeleteOldMediaSentToResidents(player.Uid, MaxResidentMedia);
            Server.Get<ResidentFriends>().LetResidentAnswerMessage(player, resident, message);
        }
        return new ImSent { Message = ConvertForClient(player.Uid, savedMessage, person.Account) };
    }

    [Route("im.message.read")]
    public void MarkAsRead(Player player, ImRead request)
    {
        if (Friends.FindPerson(request.Account) is not { } person || !Friends.AreFriends(player.Uid, person.Uid)) return;
        // Without a time, everything up to the newest message counts as read.
        var read = Server.Accounts.FindLastMessageId(player.Uid, person.Uid, request.Time > 0 ? request.Time : long.MaxValue);
        if (read == 0) return;
        // Math.Max keeps a late request from turning read messages unread again: with LastRead at
        // 80, a request that finds 75 leaves 80.
        Friends.ChangeContact(
            player.Uid, person.Uid, contact => (contact.LastRead, contact.ReadUpTo) = (Math.Max(read, contact.LastRead), 0));
    }

    [Route("im.message.media")]
    public Answer<ImMedia> FetchPictureOrSound(Player player, ImFetchMedia request)
    {
        if (!request.Url.StartsWith(MediaAddress, StringComparison.Ordinal)
            || FindMessage(player, request.Url[MediaAddress.Length..]) is not { } message)
            return NotYours;
        return Server.Accounts.GetMessageMedia(message.Id) is { } data ? new ImMedia { Data = ByteString.CopyFrom(data) } : NotYours;
    }

    [Route("im.message.revoke", RequiresDisk = true)]
    public Answer<ImDone> RevokeMessage(Player player, ImRevoke request)
    {
        if (FindMessage(player, request.Id) is not { } message || message.Sender != player.Uid) return NotYours;
        // Relies on the time that DeliverMessage set from the server's clock. After exactly two
        // minutes, revoking still works.
        if (Server.Clock.Date.ToUnixTimeMilliseconds() - message.Message.Time > RevokeTime.TotalMilliseconds) return NotYours;
        Server.Accounts.DeleteMessage(message.Id);
        // The message was loaded before it was deleted, so it can still be converted for the
        // receiver.
        Server.Find(message.Receiver)?.Push("im.message.revoked", ConvertForClient(message.Receiver, message, player.Account.Name));
        return new ImDone();
    }

    /// <summary>Adds a gift to the private messages between two friends.</summary>
    internal void AddGiftMessage(Player sender, PlayerSummary? receiver, TableGift gift, int amount)
    {
        if (receiver is null || !Friends.AreFriends(sender.Uid, receiver.Uid) || Friends.HasBlocked(receiver.Uid, sender.Uid)) return;
        var message = new ImMessage
        {
            Kind = ImMessage.Types.Kind.Gift,
            GiftName = gift.Name ?? "",
            GiftIcon = gift.Icon ?? "",
            GiftNum = amount
        };
        // Nothing is returned to the sender here as it is in SendMessage, so their own copy has to
        // be pushed as well.
        sender.Push("im.message.coming",
            ConvertForClient(sender.Uid, DeliverMessage(PlayerSummary.FromAccount(sender.Account), receiver, message), receiver.Account));
        if (Server.Get<Residents>().Find(receiver.Uid) is { } resident)
            Server.Get<ResidentFriends>().LetResidentAnswerMessage(sender, resident, message);
    }

    /// <summary>Saves a message, and sends it to the recipient if they are online.</summary>
    internal PrivateMessage DeliverMessage(PlayerSummary sender, PlayerSummary receiver, ImMessage message, byte[]? media = null)
    {
        message.Time = Server.Clock.Date.ToUnixTimeMilliseconds();
        // Saving comes first, because the client needs the id that the saved message carries.
        var savedMessage = Server.Accounts.AddMessage(sender.Uid, receiver.Uid, message, media);
        Server.Find(receiver.Uid)?.Push("im.message.coming", ConvertForClient(receiver.Uid, savedMessage, sender.Account));
        return savedMessage;
    }

    /// <summary>
    /// Builds a new message from the checked fields only, so nothing else in the request is saved.
    /// Clients can't send the kind Gift, since it is neither media nor text and gives null.
    /// </summary>
    private static ImMessage? ParseMessage(ImSend request)
    {
        var isMedia = request.Kind is ImMessage.Types.Kind.Picture or ImMessage.Types.Kind.Voice;
        if (isMedia)
        {
            // A picture's duration of 0 isn't null and passes, while a damaged sound gives null
            // and is refused.
            return request.Media.Length is > 0 and <= MaxMediaSize && GetDuration(request) is { } length
                ? new ImMessage { Kind = request.Kind, Duration = length }
                : null;
        }
        var text = TextFilter.Clean(request.Text, keepLineBreaks: true);
        var isText = request.Kind == ImMessage.Types.Kind.Text && request.Media.IsEmpty && text.Length is > 0 and <= MaxLength;
        return isText && !TextFilter.ContainsForbiddenWord(text) ? new ImMessage { Kind = request.Kind, Text = text } : null;
    }

    /// <summary>Returns the length of a voice message in milliseconds, 0 for a picture, or null if the sound is damaged.</summary>
    private static long? GetDuration(ImSend request) =>
        request.Kind == ImMessage.Types.Kind.Picture ? 0 : VoiceNote.GetMilliseconds(request.Media.Span);

    /// <summary>Prepares a saved message for the client that will show it.</summary>
    private static ImMessage ConvertForClient(long readerUid, PrivateMessage savedMessage, string otherAccount)
    {
        // SendMessage converts the same saved message for the receiver and then for the sender, so
        // each needs a copy of its own.
        var message = savedMessage.Message.Clone();
        message.Id = savedMessage.Id.ToString();
        message.Account = otherAccount;
        message.IsOwn = savedMessage.Sender == readerUid;
        if (message.Kind is ImMessage.Types.Kind.Picture or ImMessage.Types.Kind.Voice) message.Url = MediaAddress + message.Id;
        return message;
    }

    private static string GetPreview(ImMessage message) => message.Kind switch
    {
        ImMessage.Types.Kind.Voice => "[语音]",
        ImMessage.Types.Kind.Picture => "[图片]",
        ImMessage.Types.Kind.Gift => "[礼物]",
        _ => message.Text.ReplaceLineEndings(" "),
    };

    private ImSession CreateConversationEntry(Player player, PlayerSummary person, Contact contact)
    {
        var newest = FindNewestMessage(player, person)?.Message;
        return new ImSession
        {
            Account = person.Account,
            Name = person.Name,
            Head = $"avatar:{person.Avatar}",
            IsOnline = ResidentFriends.IsResident(person.Uid) || Server.Find(person.Uid) is not null,
            Unread = Server.Accounts.CountUnreadMessages(player.Uid, person.Uid, contact),
            Newest = newest is null ? "" : GetPreview(newest),
            NewestTime = newest?.Time ?? 0,
        };
    }

    private PrivateMessage? FindNewestMessage(Player player, PlayerSummary person) =>
        Server.Accounts.GetMessages(player.Uid, person.Uid, 0, 1).FirstOrDefault();

    /// <summary>Returns a message that the player has sent or received, or null.</summary>
    private PrivateMessage? FindMessage(Player player, string id) =>
        long.TryParse(id, out var number) && Server.Accounts.FindMessage(number) is { } message
            && (message.Sender == player.Uid || message.Receiver == player.Uid) ? message : null;

    /// <summary>
    /// Returns false without charging anything, or charges all limits that apply and returns true.
    /// </summary>
    private bool TryReserveStorage(Player player, int bytes, bool isText)
    {
        // Applies to media from trusted players too, unlike the check of free space below, which
        // covers texts and lets trusted players through.
        if (!isText && Server.Accounts.GetFreeSpace() < ReservedSpace) return false;
        if (!playerStorageLimit.IsUseAllowed((player.Uid, isText))) return false;
        // Without a connection there is no address, and only the player's own limit counts.
        if (player.Connection?.Address is { } address)
        {
            // Trusted players can exceed the shared limits, because strangers may have used them up.
            if ((!addressStorageLimit.IsUseAllowed((address, isText)) || !guestStorageLimit.IsUseAllowed(isText)
                    || Server.Accounts.GetFreeSpace() < ReservedSpace)
                && !Server.Get<Admission>().IsTrusted(player.Uid))
                return false;
            addressStorageLimit.AddUse((address, isText), bytes);
            guestStorageLimit.AddUse(isText, bytes);
        }
        playerStorageLimit.AddUse((player.Uid, isText), bytes);
        return true;
    }
}
