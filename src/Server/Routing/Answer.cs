using Google.Protobuf;

namespace Server;

/// <summary>What a route handler returns: the reply, or a refusal. Either converts by itself.</summary>
public readonly struct Answer<TReply> where TReply : class, IMessage<TReply>
{
    public TReply? Reply { get; private init; }

    public Refusal? Refusal { get; private init; }

    public static implicit operator Answer<TReply>(TReply reply) => new() { Reply = reply };

    public static implicit operator Answer<TReply>(Refusal refusal) => new() { Refusal = refusal };
}
