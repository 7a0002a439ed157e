namespace Server;

/// <summary>An invitation to a mini-game's lobby. The invitee may be in the park, or in another lobby.</summary>
/// <param name="isToNextGame">Whether the inviter is switching to another mini-game, and wants to take the invitee along.</param>
/// <param name="isFromSameTable">Whether the two were playing together when the inviter chose another mini-game.</param>
internal sealed class LobbyInvitation(
    Player inviter, Player invitee, MiniGame game, DateTimeOffset now, bool isToNextGame = false, bool isFromSameTable = false)
    : Invitation(inviter, invitee)
{
    public MiniGame Game => game;

    public bool IsToNextGame => isToNextGame;

    public bool IsFromSameTable => isFromSameTable;

    /// <summary>Whether the invitee has received the invitation. Players who are in the middle of a game receive it later.</summary>
    public bool IsDelivered { get; private set; }

    /// <summary>When the invitation was delivered, or when it was created if it hasn't been delivered yet.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>Whether the invitee has answered that they will come in a moment.</summary>
    public bool IsPostponed { get; private set; }

    /// <summary>Whether the time for an answer is up. The invitee can still accept, but no seat is reserved for them.</summary>
    public bool IsExpired { get; private set; }

    /// <summary>Whether the invitee still has to answer.</summary>
    public bool IsOpen => !IsPostponed && !IsExpired;

    public override bool Replaces(Invitation earlier) => SceneInvitation.Replaces(this, earlier);

    public void DeliverToInvitee(DateTimeOffset now)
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
        if (IsOpen) NotifyInviter(IsDelivered ? InvitationEnd.Expired : InvitationEnd.Busy);
        IsExpired = true;
    }

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy)
    {
        if (IsDelivered && reason != InvitationEnd.Declined) SceneInvitation.PushInvitationEnd(this);
        if (endedBy != From && !IsExpired) NotifyInviter(reason);
    }

    private void NotifyInviter(InvitationEnd reason) => Notices.ShowToast(From, To.Name + reason switch
    {
        InvitationEnd.Expired => "没有回应",
        InvitationEnd.Left => "离开了",
        InvitationEnd.AcceptedOther => "去找别的朋友玩了",
        _ => "现在来不了，等会儿再叫TA吧",
    });
}
