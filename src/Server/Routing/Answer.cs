using Google.Protobuf;

namespace Server;

/// <summary>The result of a request, which is either a reply or a refusal. Handlers can return either of them directly.</summary>
public readonly struct Answer<TReply> : IAnswer where TReply : class, IMessage<TReply>
{
    private readonly TReply? reply;
    private readonly Refusal? refusal;

    private Answer(TReply? reply, Refusal? refusal) => (this.reply, this.refusal) = (reply, refusal);

    IMessage? IAnswer.Reply => reply;

    Refusal? IAnswer.Refusal => refusal;

    public static implicit operator Answer<TReply>(TReply reply) => new(reply, null);

    public static implicit operator Answer<TReply>(Refusal refusal) => new(null, refusal);
}
