/*
 * Wraps the server's message and friendship requests in typed methods, and passes what the server
 * pushes on to ImManager. Requests go through Ask, which takes a route name, a protobuf message
 * and callbacks for the reply, or through Notify, which takes no callbacks. The methods marked
 * Push run the other way, and are bound to a server event by its name.
 */
using DefProto;
using Google.Protobuf;

namespace GameServer;

/// <summary>Server requests for private messages and friendships.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Passes no error callback, so succ is the only answer a caller can get.
    /// </summary>
    public void FetchMessageSessions(Action<IEnumerable<ImSession>> succ) =>
        Ask<ImSessions>("im.session.list", new ImFetchSessions(), reply => succ(reply.Sessions));

    /// <summary>
    /// A failure also calls done, with an empty list, so callers can't tell it from a history with
    /// no messages.
    /// </summary>
    public void PullMessages(string account, string beforeMessageId, int count, Action<IReadOnlyList<ImMessage>> done) =>
        Ask<ImHistory>(
            "im.message.history", new ImPullHistory { Account = account, Before = beforeMessageId, Count = count }, reply =>
                done(reply.Messages),
            (_, _) => done([]));

    /// <summary>
    /// CopyFrom needs an array, so a message without media takes an empty one rather than null. The
    /// bytes are copied, and later changes to the array don't affect the request.
    /// </summary>
    public void SendMessage(
        string account, ImMessage.Types.Kind kind, string text, byte[] media, Action<ImMessage?> succ, Action<string, string> err) =>
        Ask<ImSent>(
            "im.message.send", new ImSend { Account = account, Kind = kind, Text = text, Media = ByteString.CopyFrom(media) },
            reply => succ(reply.Message), err);

    public void RevokeMessage(string messageId, Action succ, Action<string, string> err) =>
        Ask<ImDone>("im.message.revoke", new ImRevoke { Id = messageId }, _ => succ(), err);

    public void ReportMessagesRead(string account, long lastReadTime) =>
        Notify("im.message.read", new ImRead { Account = account, Time = lastReadTime });

    /// <summary>
    /// An empty array stands for a failed request, so callers must check the length before
    /// decoding.
    /// </summary>
    public void FetchMessageMedia(string url, Action<byte[]> done) =>
        Ask<ImMedia>("im.message.media", new ImFetchMedia { Url = url }, reply => done(reply.Data.ToByteArray()), (_, _) => done([]));

    public void BlockMessages(string account, Action succ, Action<string, string> err) =>
        Ask<ImDone>("im.friend.block", new ImBlock { Account = account }, _ => succ(), err);

    /// <summary>
    /// The reply type is inferred from succ, which receives the reply unchanged.
    /// </summary>
    public void RequestFriendship(long uid, Action<ImFriendAsked> succ, Action<string, string> err) =>
        Ask("im.friend.ask", new ImAskFriend { Uid = uid }, succ, err);

    /// <summary>
    /// The null callback means that the reply is ignored.
    /// </summary>
    public void AnswerFriendRequest(long requesterUid, bool isAccepted) =>
        Ask<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = requesterUid, Accepts = isAccepted }, null);

    [Push("im.message.coming")]
    private void OnMessageReceived(ImMessage push) => ImManager.Instance.OnMessageComing(push);

    [Push("im.message.revoked")]
    private void OnMessageRevoked(ImMessage push) => ImManager.Instance.OnMessageRevoke(push);

    [Push("im.friend.asked")]
    private void OnFriendRequestReceived(ImFriendRequest push) => ImManager.Instance.OnFriendRequestReceived(push);

    /// <summary>
    /// The push serves only as a signal: its content is unused, and the sessions are fetched again.
    /// </summary>
    [Push("im.friend.moved")]
    private void OnFriendLocationChanged(ImDone push) => ImManager.Instance.FetchSessions();

    [Push("im.friend.new")]
    private void OnNewFriend(ImNewFriend push) => ImManager.Instance.OnNewFriend(push);
}
