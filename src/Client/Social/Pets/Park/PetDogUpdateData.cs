namespace Client;

/// <summary>A dog's position and movement, as last exchanged with the server.</summary>
public sealed class PetDogUpdateData
{
    public Vector3 position;
    public float rotation;
    public float speed;
    public float speedV;
}
