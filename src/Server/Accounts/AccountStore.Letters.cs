using DefProto;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Saves the private messages between players.</summary>
public sealed partial class AccountStore
{
    /// <summary>Maximum number of unread messages that are counted, so that a long conversation doesn't slow down the server.</summary>
    private const int MaxUnreadMessages = 100;

    /// <summary>Maximum number of messages that are searched for the one that a player has read.</summary>
    private const int MaxSearchedMessages = 1000;

    /// <summary>Saves a private message and gives it an id.</summary>
    public PrivateMessage AddMessage(long sender, long receiver, ImMessage message, byte[]? media = null)
    {
        ExecuteWrite(
            "INSERT INTO messages (sender, receiver, time, body, media) VALUES ($sender, $receiver, $time, $body, $media)",
            ("$sender", sender), ("$receiver", receiver), ("$time", message.Time), ("$body", message.ToByteArray()),
            ("$media", (object?)media ?? DBNull.Value));
        using var last = GetCommand("SELECT last_insert_rowid()");
        return new PrivateMessage((long)last.ExecuteScalar()!, sender, receiver, message);
    }

    /// <summary>Returns the private messages between two players, newest first.</summary>
    /// <param name="beforeId">The id before which messages are returned, or 0 to start with the newest message.</param>
    public List<PrivateMessage> GetMessages(long firstUid, long secondUid, long beforeId, int count)
    {
        // Select each sender's messages separately, because the database would otherwise sort the whole conversation.
        using var query = GetCommand(
            $"""
            SELECT * FROM ({SelectNewest("$one", "$other")}) UNION SELECT * FROM ({SelectNewest("$other", "$one")})
            ORDER BY id DESC LIMIT $count
            """,
            ("$one", firstUid), ("$other", secondUid), ("$before", beforeId > 0 ? beforeId : long.MaxValue), ("$count", count));
        using var rows = query.ExecuteReader();
        var messages = new List<PrivateMessage>();
        while (rows.Read()) messages.Add(ReadMessage(rows));
        return messages;

        static string SelectNewest(string sender, string receiver) =>
            $"""
            SELECT id, sender, receiver, body FROM messages WHERE sender = {sender} AND receiver = {receiver} AND id < $before
            ORDER BY id DESC LIMIT $count
            """;
    }

    public PrivateMessage? FindMessage(long id)
    {
        using var query = GetCommand("SELECT id, sender, receiver, body FROM messages WHERE id = $id", ("$id", id));
        using var row = query.ExecuteReader();
        return row.Read() ? ReadMessage(row) : null;
    }

    /// <summary>Returns the picture or voice recording of a private message, or null if it has none.</summary>
    public byte[]? GetMessageMedia(long messageId)
    {
        using var query = GetCommand("SELECT media FROM messages WHERE id = $id", ("$id", messageId));
        return query.ExecuteScalar() as byte[];
    }

    /// <summary>Deletes the pictures and voice recordings that a player has sent to residents, except for the newest ones.</summary>
    /// <param name="keptCount">Number of messages that keep their media.</param>
    public void DeleteOldMediaSentToResidents(long senderUid, int keptCount) => ExecuteWrite(
        """
        UPDATE messages SET media = NULL WHERE id IN (
            SELECT id FROM messages WHERE media IS NOT NULL AND sender = $sender AND receiver BETWEEN $first AND $last
            ORDER BY id DESC LIMIT -1 OFFSET $count)
        """,
        ("$sender", senderUid), ("$first", FirstResidentUid), ("$last", ResidentUidEnd - 1), ("$count", keptCount));

    /// <summary>Returns the id of the newest message that one player has sent to another, or 0 if there is none.</summary>
    /// <param name="latestTime">Time after which messages are ignored, in Unix milliseconds.</param>
    public long FindLastMessageId(long receiverUid, long senderUid, long latestTime)
    {
        using var query = GetCommand(
            """
            SELECT MAX(id) FROM (
                SELECT id, time FROM messages WHERE sender = $sender AND receiver = $reader ORDER BY id DESC LIMIT $count)
            WHERE time <= $time
            """,
            ("$sender", senderUid), ("$reader", receiverUid), ("$time", latestTime), ("$count", MaxSearchedMessages));
        return query.ExecuteScalar() as long? ?? 0;
    }

    public int CountUnreadMessages(long receiverUid, long senderUid, Contact senderContact)
    {
        using var query = GetCommand(
            """
            SELECT COUNT(*) FROM (
                SELECT 1 FROM messages WHERE sender = $sender AND receiver = $reader AND id > $id AND time > $time LIMIT $count)
            """,
            ("$sender", senderUid), ("$reader", receiverUid), ("$id", senderContact.LastRead), ("$time", senderContact.ReadUpTo),
            ("$count", MaxUnreadMessages));
        return Convert.ToInt32(query.ExecuteScalar());
    }

    public void DeleteMessage(long id) => ExecuteWrite("DELETE FROM messages WHERE id = $id", ("$id", id));

    private static PrivateMessage ReadMessage(SqliteDataReader row) =>
        new(row.GetInt64(0), row.GetInt64(1), row.GetInt64(2), ImMessage.Parser.ParseFrom((byte[])row[3]));
}
