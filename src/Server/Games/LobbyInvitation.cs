namespace Server;

/// <summary>Somebody in a lobby asks a friend in. Whoever was asked may come from anywhere.</summary>
/// <param name="isAlong">The two have been in one lobby, and go on to another game.</param>
internal sealed class LobbyInvitation(Player inviter, Player invitee, MiniGame game, DateTimeOffset now, bool isAlong = false)
    : Question(inviter, invitee)
{
    public MiniGame Game => game;

    public bool IsAlong => isAlong;

    /// <summary>Who was called has been asked. Before that, the other one is still on the way, or they play.</summary>
    public bool IsHeard { get; private set; }

    /// <summary>When they were asked, or were to be.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>Who was called comes in a moment, and may be called again.</summary>
    public bool IsPutOff { get; private set; }

    /// <summary>No seat is kept any longer. Whoever comes back to the question may still say yes.</summary>
    public bool IsLate { get; private set; }

    /// <summary>Who was called has still to say whether they come.</summary>
    public bool IsOpen => !IsPutOff && !IsLate;

    /// <summary>One may ask several, and each of them again.</summary>
    public override bool Replaces(Question before) => before is LobbyInvitation && (before.From, before.To) == (From, To);

    public void Ask(DateTimeOffset now)
    {
        (IsHeard, Since) = (true, now);
        To.Push("room.user.scene_invite_push", new DefProto.SCUserSceneInvite
        {
            InviterUid = From.Uid,
            InviterName = From.Name,
            InviteeUid = To.Uid,
            Scene = new DefProto.Scene { SceneType = "house", Id = (long)game.Kind },
            IsOnline = true,
        });
    }

    public void PutOff()
    {
        IsPutOff = true;
        Notices.Mention(From, $"{To.Name}说稍等一下");
    }

    public void GiveUp()
    {
        if (IsOpen) Answer(IsHeard ? Denial.Late : Denial.Busy);
        IsLate = true;
    }

    public override void Tell(Denial how, Player? by)
    {
        if (IsHeard && how != Denial.Refused) SceneInvitation.Withdraw(this);
        if (by != From && !IsLate) Answer(how);
    }

    private void Answer(Denial how) => Notices.Mention(From, To.Name + how switch
    {
        Denial.Late => "没有回应",
        Denial.Left => "离开了",
        Denial.AgreedElsewhere => "去找别的朋友玩了",
        _ => "现在来不了，等会儿再叫TA吧",
    });
}
