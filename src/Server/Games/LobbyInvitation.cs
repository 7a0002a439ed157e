namespace Server;

/// <summary>Somebody in a lobby asks a friend in. Whoever was asked may come from anywhere.</summary>
internal sealed class LobbyInvitation(Player inviter, Player invitee) : Question(inviter, invitee)
{
    /// <summary>One may ask several, and each of them again.</summary>
    public override bool Replaces(Question before) => before is LobbyInvitation && (before.From, before.To) == (From, To);

    public override void Tell(Denial how, Player? by)
    {
        var name = To.Account.User.NickName;
        if (how == Denial.Refused) Notices.Mention(From, $"{name}现在来不了，等会儿再叫TA吧");
        else if (how == Denial.Late) Notices.Mention(From, $"{name}没有回应");
        else if (how == Denial.Left && by == To) Notices.Mention(From, $"{name}离开了");
    }
}
