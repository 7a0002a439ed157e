using DefProto;

namespace Server;

/// <summary>A private message as it is kept.</summary>
public sealed record PrivateMessage(long Id, long Sender, long Receiver, ImMessage Message);
