namespace Client;

/// <summary>Brings what the animations of a person call to whoever they belong to.</summary>
public sealed class AvatarObject : Component
{
    [NotASetting]
    public Player? Player { get; set; }

    public void Shoot() => Player?.Shoot();

    public void ShootIdle() => Player?.ShootIdle();
}
