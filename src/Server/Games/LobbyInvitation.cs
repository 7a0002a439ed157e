namespace Server;

/// <summary>Somebody in a lobby asks a friend in. Whoever was asked may come from anywhere.</summary>
/// <param name="isAlong">The two have been in one lobby, and go on to another game.</param>
internal sealed class LobbyInvitation(Player inviter, Player invitee, MiniGame game, DateTimeOffset now, bool isAlong = false)
    : Invitation(inviter, invitee)
{
    public MiniGame Game => game;

    public bool IsToNextGame => isAlong;

    /// <summary>Who was called has been asked. Before that, the other one is still on the way, or they play.</summary>
    public bool IsDelivered { get; private set; }

    /// <summary>When they were asked, or were to be.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>Who was called comes in a moment, and may be called again.</summary>
    public bool IsPostponed { get; private set; }

    /// <summary>No seat is kept any longer. Whoever comes back to the question may still say yes.</summary>
    public bool IsExpired { get; private set; }

    /// <summary>Who was called has still to say whether they come.</summary>
    public bool IsOpen => !IsPostponed && !IsExpired;

    /// <summary>One may ask several, and each of them again.</summary>
    public override bool Replaces(Invitation before) => before is LobbyInvitation && (before.From, before.To) == (From, To);

    public void Deliver(DateTimeOffset now)
    {
        (IsDelivered, Since) = (true, now);
        To.Push("room.user.scene_invite_push", new DefProto.SCUserSceneInvite
        {
            InviterUid = From.Uid,
            InviterName = From.Name,
            InviteeUid = To.Uid,
            Scene = new DefProto.Scene { SceneType = "house", Id = (long)game.Kind },
            IsOnline = true,
        });
    }

    public void Postpone()
    {
        IsPostponed = true;
        Notices.ShowToast(From, $"{To.Name}说稍等一下");
    }

    public void Expire()
    {
        if (IsOpen) TellInviter(IsDelivered ? InvitationEnd.Expired : InvitationEnd.Busy);
        IsExpired = true;
    }

    public override void NotifyEnd(InvitationEnd how, Player? by)
    {
        if (IsDelivered && how != InvitationEnd.Declined) SceneInvitation.Withdraw(this);
        if (by != From && !IsExpired) TellInviter(how);
    }

    private void TellInviter(InvitationEnd how) => Notices.ShowToast(From, To.Name + how switch
    {
        InvitationEnd.Expired => "没有回应",
        InvitationEnd.Left => "离开了",
        InvitationEnd.AcceptedOther => "去找别的朋友玩了",
        _ => "现在来不了，等会儿再叫TA吧",
    });
}
