namespace Server;

/// <summary>Why nothing comes of a question.</summary>
internal enum InvitationEnd
{
    Declined,

    /// <summary>By who has asked, or because they have asked somebody else.</summary>
    Withdrawn,

    /// <summary>Nobody has answered in time.</summary>
    Expired,

    /// <summary>One of the two has gone.</summary>
    Left,

    /// <summary>One of the two is taken up by something else.</summary>
    Busy,

    /// <summary>Who was asked goes along with somebody else.</summary>
    AcceptedOther,
}
