namespace Client;

/// <summary>Remembers whether a visit with the partner has been counted in the usage statistics during this session.</summary>
public sealed class PetHomeVisits : Singleton<PetHomeVisits>, IOnClear
{
    public bool IsPartnerVisitReported { get; set; }

    public void OnClear() { }
}
