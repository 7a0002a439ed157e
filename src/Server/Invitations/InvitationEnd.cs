namespace Server;

/// <summary>Why an invitation has ended without being accepted.</summary>
internal enum InvitationEnd
{
    Declined,

    /// <summary>The inviter has cancelled the invitation, or has invited someone else instead.</summary>
    Withdrawn,

    /// <summary>The invitee hasn't answered in time.</summary>
    Expired,

    /// <summary>One of the two players has left.</summary>
    Left,

    /// <summary>One of the two players is busy with something else now.</summary>
    Busy,

    /// <summary>The invitee has accepted another invitation.</summary>
    AcceptedOther,
}
