using DefProto;

namespace Server;

/// <summary>A private message between two players, as saved in the database.</summary>
public sealed record PrivateMessage(long Id, long Sender, long Receiver, ImMessage Message);
