using DefProto;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>The letters between players.</summary>
public sealed partial class AccountStore
{
    private const string Between = "((sender = $one AND receiver = $other) OR (sender = $other AND receiver = $one))";

    /// <summary>Keeps a message from one to another, and numbers it.</summary>
    public PrivateMessage Send(long sender, long receiver, ImMessage message, byte[]? media = null)
    {
        Write(
            "INSERT INTO messages (sender, receiver, time, body, media) VALUES ($sender, $receiver, $time, $body, $media)",
            ("$sender", sender), ("$receiver", receiver), ("$time", message.Time), ("$body", message.ToByteArray()),
            ("$media", (object?)media ?? DBNull.Value));
        using var last = Command("SELECT last_insert_rowid()");
        return new PrivateMessage((long)last.ExecuteScalar()!, sender, receiver, message);
    }

    /// <summary>What two have written to each other, the newest first.</summary>
    /// <param name="before">Only what is older than this one; 0 for all.</param>
    public List<PrivateMessage> Letters(long one, long other, long before, int count)
    {
        using var query = Command(
            $"SELECT id, sender, receiver, body FROM messages WHERE {Between} AND id < $before ORDER BY id DESC LIMIT $count",
            ("$one", one), ("$other", other), ("$before", before > 0 ? before : long.MaxValue), ("$count", count));
        using var rows = query.ExecuteReader();
        var letters = new List<PrivateMessage>();
        while (rows.Read()) letters.Add(Read(rows));
        return letters;
    }

    public PrivateMessage? FindLetter(long id)
    {
        using var query = Command("SELECT id, sender, receiver, body FROM messages WHERE id = $id", ("$id", id));
        using var row = query.ExecuteReader();
        return row.Read() ? Read(row) : null;
    }

    /// <summary>The picture or voice of a message.</summary>
    public byte[]? Media(long id)
    {
        using var query = Command("SELECT media FROM messages WHERE id = $id", ("$id", id));
        return query.ExecuteScalar() as byte[];
    }

    /// <summary>Of all pictures and voices that residents have got, only the last ones stay.</summary>
    public void TidyResidents(int count) => Write(
        """
        UPDATE messages SET media = NULL WHERE id IN (
            SELECT id FROM messages WHERE media IS NOT NULL AND receiver BETWEEN $first AND $last ORDER BY id DESC LIMIT -1 OFFSET $count)
        """,
        ("$first", FirstResident), ("$last", LastResident - 1), ("$count", count));

    /// <summary>The number of the last letter that somebody had got from another at a time; 0 for none.</summary>
    public long LastLetter(long reader, long sender, long time)
    {
        using var query = Command(
            "SELECT MAX(id) FROM messages WHERE sender = $sender AND receiver = $reader AND time <= $time",
            ("$sender", sender), ("$reader", reader), ("$time", time));
        return query.ExecuteScalar() as long? ?? 0;
    }

    public int CountUnread(long reader, long sender, Contact known)
    {
        using var query = Command(
            "SELECT COUNT(*) FROM messages WHERE sender = $sender AND receiver = $reader AND id > $id AND time > $time",
            ("$sender", sender), ("$reader", reader), ("$id", known.LastRead), ("$time", known.ReadUpTo));
        return Convert.ToInt32(query.ExecuteScalar());
    }

    public void Revoke(long id) => Write("DELETE FROM messages WHERE id = $id", ("$id", id));

    private static PrivateMessage Read(SqliteDataReader row) =>
        new(row.GetInt64(0), row.GetInt64(1), row.GetInt64(2), ImMessage.Parser.ParseFrom((byte[])row[3]));
}
